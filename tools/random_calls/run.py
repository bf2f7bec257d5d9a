#!/usr/bin/env python3
"""Plays the client with scripts that call everything at random, and reports what ends badly.

    tools/random_calls/run.py [--checkout FOLDER] [--processes 4] [--minutes 60] [--seconds 60] [--memory 2000] [--seed N] [--keep]

The checkout's build/play holds the client; for findings worth having, build it with sanitizers. Each finding keeps its
script and output in the folder that is named at the end.
"""
import argparse, concurrent.futures, json, os, re, subprocess, tempfile, time

SKIP = {'ZRUtil.Quit', 'ErrorCtl.action_disk_full_call_back', 'ScreenCapture.Capture', 'Time.StartReplay', 'Time.frameStep'}
BAD = re.compile(r'AddressSanitizer|UndefinedBehavior|runtime error:|LeakSanitizer|terminate called|Assertion|had ended by itself')


def split(text):
    parts, depth, start = [], 0, 0
    for i, c in enumerate(text):
        depth += c in '([{'
        depth -= c in ')]}'
        if c == ',' and depth == 0:
            parts.append(text[start:i])
            start = i + 1
    parts.append(text[start:])
    return [p.strip() for p in parts if p.strip()]


def kind(text):
    """The type in "name: type", "[name: type = default]" or "type"."""
    text = text.strip('[] ')
    text = re.split(r' = ', text)[0]
    text = re.sub(r'^out ', '', text)
    if re.match(r'^\w+: ', text):
        text = text.split(': ', 1)[1]
    return re.sub(r' or nil$', '', text).strip()


def classes(reference):
    all_classes, name = {}, None
    for line in reference.splitlines():
        if line.startswith('## '):
            name = line[3:].strip()
            if ' ' in name:
                name = None
            else:
                all_classes[name] = {'members': [], 'component': False}
        elif name and line.startswith('Made by object:AddComponent'):
            all_classes[name]['component'] = True
        elif name and (found := re.match(r'^    (?:(\w+)\.|([.:]))?(\w+)(\((.*)\))?(?:: (.+?))?(?: -> (.+))?$', line)):
            owner, mark, member, call, parameters, field, result = found.groups()
            read_only = bool(field and field.endswith('(read only)'))
            if not owner and not mark:
                if call and member == name:
                    all_classes[name]['constructor'] = [kind(p) for p in split(parameters)]
                continue
            if f'{name}.{member}' in SKIP:
                continue
            entry = {'name': member, 'static': bool(owner), 'kind': 'call' if call else 'field'}
            if call:
                entry['parameters'] = [kind(p) for p in split(parameters)]
                entry['result'] = result and result.split(',')[0].strip()
            else:
                entry['type'], entry['read_only'] = kind(field.replace(' (read only)', '')) if field else 'anything', read_only
            all_classes[name]['members'].append(entry)
    all_classes.pop('GameMain')  # a second one begins the game anew, over the first
    return all_classes


def assets(checkout):
    """The names under which the content's assets are loaded."""
    names = set()
    for folder in ('content/builtin', 'content/packages/ui', 'content/packages/3dui', 'content/packages/music'):
        for path, _, files in os.walk(os.path.join(checkout, folder)):
            place = os.path.relpath(path, os.path.join(checkout, folder))
            names |= {os.path.normpath(os.path.join(place, file.split('.')[0])) for file in files}
    return sorted(names | {os.path.basename(name) for name in names})


def messages(checkout):
    """For each source folder that hears messages: their keys, and the names that it looks for in them."""
    heard = []
    for path, _, files in os.walk(os.path.join(checkout, 'src')):
        text = ''.join(open(os.path.join(path, file)).read() for file in sorted(files))
        keys = set(re.findall(r'"([A-Za-z]+:\w{4,})"', text))
        if '/battle/' in path:
            keys |= {'RTSBattle:' + key for key in re.findall(r'"(action_\w+)"', text)}
        keys.discard('system:action_disk_full_call_back')  # ends the game, as it should
        names = {a or b for a, b in re.findall(r'\["(\w+)"\]|Get\w*\("(\w+)"', text)}
        if keys:
            heard.append({'keys': sorted(keys), 'names': sorted(names) or ['value']})
    return heard


def lua(value):
    if value is None: return 'nil'
    if isinstance(value, bool): return 'true' if value else 'false'
    if isinstance(value, str): return json.dumps(value, ensure_ascii=False)
    if isinstance(value, list): return '{' + ','.join(map(lua, value)) + '}'
    return '{' + ','.join(f'[{json.dumps(k)}]={lua(v)}' for k, v in value.items() if v is not None) + '}'


def main():
    options = argparse.ArgumentParser()
    here = os.path.dirname(os.path.abspath(__file__))
    options.add_argument('--checkout', default=os.path.join(here, '..', '..'))
    options.add_argument('--processes', type=int, default=4)
    options.add_argument('--minutes', type=float, default=60)
    options.add_argument('--seconds', type=int, default=60)
    options.add_argument('--seed', type=int, default=int(time.time()) % 1000000 * 1000)
    options.add_argument('--memory', type=int, default=2000, help='more is a finding, in MB')
    options.add_argument('--keep', action='store_true')
    options = options.parse_args()
    checkout = os.path.abspath(options.checkout)
    reference = subprocess.run(['build/play/client', '--reference'], cwd=checkout, capture_output=True, text=True, check=True).stdout
    known = (f'CLASSES = {lua(classes(reference))}\nASSETS = {lua(assets(checkout))}\n'
             f'MESSAGES = {lua(messages(checkout))}\n')
    driver = open(os.path.join(here, 'driver.lua')).read()
    out = tempfile.mkdtemp(prefix='random_calls_')
    end = time.time() + options.minutes * 60

    def play(seed):
        if time.time() > end:
            return None
        script = os.path.join(out, f'{seed}.lua')
        with open(script, 'w') as file:
            file.write(f'SEED = {seed}\nEND = {int(time.time()) + options.seconds}\n{known}{driver}')
        folder = os.path.join(out, f'{seed}.data')
        environment = dict(os.environ, XDG_DATA_HOME=folder, UBSAN_OPTIONS='print_stacktrace=1',
                           ASAN_OPTIONS='detect_leaks=0:allocator_may_return_null=1')
        environment.pop('CLIENT_PLATFORM', None)
        log = os.path.join(out, f'{seed}.log')
        began = time.time()
        with open(log, 'w') as file:
            process = subprocess.Popen(['build/play/client', '--in-data-folder', 'scripts/session.sh', str(options.seconds * 3 + 60), script],
                                       cwd=checkout, env=environment, stdin=subprocess.DEVNULL, stdout=file, stderr=file)
            _, ended, used = os.wait4(process.pid, 0)
            process.returncode = status = os.waitstatus_to_exitcode(ended)
            memory = used.ru_maxrss // 1024  # of the largest process, in MB
        printed = open(log, errors='replace').read()
        found = BAD.search(printed)
        client_log = ''
        for folder_path, _, files in os.walk(folder):
            for name in files:
                if name == 'client.log':
                    client_log = open(os.path.join(folder_path, name), errors='replace').read()[-20000:]
        subprocess.run(['rm', '-rf', folder])
        bad = bool(found) or status != 0 or memory > options.memory
        if bad:
            with open(log, 'a') as file:
                file.write('\n--- client.log\n' + client_log)
            print(f'seed {seed}: status {status} after {time.time() - began:.0f} s, {memory} MB: '
                  f'{found.group(0) if found else printed.strip().splitlines()[-1][:150] if printed.strip() else "silent"}', flush=True)
        else:
            os.remove(script)
            if not options.keep:
                os.remove(log)
        return bad, time.time() - began

    played, bad, seconds = 0, 0, 0.0
    with concurrent.futures.ThreadPoolExecutor(options.processes) as pool:
        for result in pool.map(play, range(options.seed, options.seed + 100000)):
            if result is None:
                break
            played, bad, seconds = played + 1, bad + result[0], seconds + result[1]
    print(f'{played} runs, {seconds / 60:.0f} minutes of play, {bad} ended badly; kept in {out}')


main()

/*
 * Default definitions: matches run unwatched, and no stack limit applies.
 */
#include "lpwatch.h"


static void nowatch (lua_State *L) {
  (void)L;
}


void (*lp_watch) (lua_State *L) = nowatch;
char *lp_stacklimit = NULL;
long long lp_work = 0;
int lp_patience = MAXANALYSIS;

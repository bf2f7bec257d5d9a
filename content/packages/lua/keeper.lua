-- The old keeper leads a newcomer through the first hour: a guide with one step for each button. Who leaves early
-- finds him at the same step next time.

local Saved = require('saved')

local Keeper = {}

local lessons = {
    {button = 'north_btn', advice = 'Light the north lamp, and see who comes.'},
    {button = 'wait_btn', advice = 'Now let an hour pass. Lamps drink oil, so mind the can.',
     in_danger = 'Raiders! Put out the lamp that shows them the way, and let the hour pass in the dark.'},
    {button = 'log_btn', advice = 'All that happens stands in the logbook. Have a look.'},
}
local steps, current = {}, nil

function Keeper.Begin()
    local clicks = {}
    for number = (Saved.state.lessons or 0) + 1, #lessons do
        table.insert(clicks, {
            task = 'PlotClick', fields = {Focus = {ViewName = 'harbour', NodeName = lessons[number].button}},
        })
    end
    if #clicks == 0 then return end
    local guide = SceneObject.Create('keeper'):AddComponent('BehaviorTree')
    guide:Load({task = 'GuideOpera', children = clicks})
    for _, step in ipairs(guide:GetGuidePlots()) do steps[step.id] = step end
    Plot.SetEvent(function(id) current = steps[id] end, function() current = nil end)
    guide:Run()
end

function Keeper.Sees(button)
    if not current or current.Focus.NodeName ~= button .. '_btn' then return end
    local step = current
    current = nil  -- so that a second press in the same frame is ignored
    Saved.state.lessons = (Saved.state.lessons or 0) + 1
    Saved.Write()
    step:FinishPlot(true)
end

-- What he says now, if anything.
function Keeper.Advice(is_danger)
    for _, lesson in ipairs(lessons) do
        if current and current.Focus.NodeName == lesson.button then
            return 'The old keeper: ' .. (is_danger and lesson.in_danger or lesson.advice)
        end
    end
end

return Keeper

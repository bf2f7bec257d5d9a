-- The old keeper leads a newcomer through the first hour: a guide with one step for each button.

local Keeper = {}

local advice = {
    north_btn = 'Light the north lamp, and see who comes.',
    wait_btn = 'Now let an hour pass. Lamps drink oil, so mind the can.',
    log_btn = 'All that happens stands in the logbook. Have a look.',
}
local steps, current = {}, nil

function Keeper.Begin()
    local guide = SceneObject.Create('keeper'):AddComponent('BehaviorTree')
    local clicks = {}
    for i, button in ipairs({'north_btn', 'wait_btn', 'log_btn'}) do
        clicks[i] = {task = 'PlotClick', fields = {Focus = {ViewName = 'harbour', NodeName = button}}}
    end
    guide:Load({task = 'GuideOpera', children = clicks})
    for _, step in ipairs(guide:GetGuidePlots()) do steps[step.id] = step end
    Plot.SetEvent(function(id) current = steps[id] end, function() current = nil end)
    guide:Run()
end

function Keeper.Sees(button)
    if current and current.Focus.NodeName == button .. '_btn' then current:FinishPlot(true) end
end

-- What he says now, if anything.
function Keeper.Advice() return current and 'The old keeper: ' .. advice[current.Focus.NodeName] end

return Keeper

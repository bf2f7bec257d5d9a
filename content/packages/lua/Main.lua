-- The sample game: a harbour at night. Ships come in out of the dark, and whoever keeps the lamps of the quay
-- burning earns a coin for each one that finds its berth.

local Harbour = require('harbour')
local Keeper = require('keeper')

function Main()
    MsgManager.AddListener('window_action_open:begin', Harbour.OnWindow)
end

-- The loading screen calls this once everything is there, and closes when the player is in.
function MainInit()
    ZRUtil.UpdateLoadingProgress(0.5, 1)
    StartCoroutine(function()
        Harbour.LoadPlayer()
        ZRUtil.UpdateIsFinishedLogin()
        WaitUntil(function() return BinDatabase.LoginOver end)
        WaitSeconds(0.3)
        Harbour.Open()
        Keeper.PlayOneNight(Harbour)
        print(Harbour.Summary())
        ZRUtil.Quit()
    end)
end

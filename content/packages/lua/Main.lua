-- The sample game: one night in a small harbour. Ships need a lamp to find their berth, and so do raiders; the
-- player decides where there is light. night.lua holds the rules, the other modules what the player sees.

local Harbour = require('harbour')

-- The loading screen calls this once everything is there, and closes when the player is in.
function MainInit()
    ZRUtil.UpdateLoadingProgress(0.5, 1)
    StartCoroutine(function()
        Harbour.LoadPlayer()
        ZRUtil.UpdateIsFinishedLogin()
        WaitUntil(function() return BinDatabase.LoginOver end)
        print(Harbour.PlayOneNight())
        ZRUtil.Quit()
    end)
end

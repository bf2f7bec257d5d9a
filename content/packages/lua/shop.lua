-- The chandler sells lamp oil by the barrel for real money, through the store of the device. Here that is a
-- stand-in, which charges nobody.
--
-- What is paid for arrives, whatever happens in between. The store charges, the game server grants, and the client
-- asks the server until it has, at later starts too. So only the server knows what the player owns: its table
-- "bought_goods" counts every barrel that was ever granted. The game remembers how many of them it has handed
-- over, and whatever the table counts beyond that is still to come. It remembers this for each player: several may
-- share the device.

local Json = require('json')
local Saved = require('saved')
local Tidings = require('tidings')

local Shop = {}

local barrel = 4  -- measures of oil
local product = '10gems66'
local unanswered, unfinished = 10105, 20719  -- results of a purchase: no good answer of the server, now or earlier
local is_selling = false

-- Who plays now.
local function buyer()
    local state, player = Saved.state, BinDatabase.UserId
    state.buyers = state.buyers or {}
    if not state.buyers[player] then
        -- "barrels" is how many were handed over, "paid_oil" what isn't burnt yet.
        state.buyers[player] = {paid_oil = state.paid_oil or 0}
        state.paid_oil = nil  -- of an earlier version, which had one can for all
    end
    return state.buyers[player]
end

function Shop.Price() return IapManager.GetProductFormattedPrice(product) end

-- He has one barrel at a time.
function Shop.IsOpen() return not is_selling and buyer().paid_oil == 0 end

function Shop.PaidOil() return buyer().paid_oil end

-- Tells how much is left in the can. What was paid for burns last.
function Shop.Keep(oil)
    local state = buyer()
    if oil >= state.paid_oil then return end
    state.paid_oil = oil
    Saved.Write()
end

-- Has the server count the player's goods, and waits for its answer.
function Shop.AskForGoods()
    local request = NetReq('get_goods', 2003, 2)
    NetSocketProtocol.AddRequest(request)
    WaitUntil(function() return request.isDone end)
end

-- Hands over what has been granted since the last time. Gives the measures of oil.
function Shop.Collect()
    local state = buyer()
    local granted = state.barrels
    local counted = BinDatabase.PopTable('bought_goods')
    while counted do
        granted = math.max(granted or 0, Json.Value(counted.m_data)[product] or 0)
        counted = BinDatabase.PopTable('bought_goods')
    end
    if not granted then return 0 end
    -- An earlier version had one count for all players: what this one has comes out of it.
    local before = state.barrels or math.min(Saved.state.barrels or 0, granted)
    local oil = (granted - before) * barrel
    state.barrels, state.paid_oil = granted, state.paid_oil + oil
    Saved.Write()
    return oil
end

-- Goods that were paid for earlier, perhaps before the game was killed.
function Shop.OnLateGoods(listener) Tidings.On('user:action_delay_purchase_successs', listener) end

-- Gives whether the server still owes an answer for something that is paid.
local function purchase(is_retry)
    local step = IapManager.SyncPurchase(product, 1, is_retry, 0, -1, 0, 1, 0, 0, '', '')
    WaitUntil(function() return step.isDone end)
    local result, answer = IapManager.GetLastErrorCode(), IapManager.GetFailedErrorCode()
    local is_settled = answer >= 37100 and answer <= 37299  -- granted before, or never paid
    return result == unfinished or result == unanswered and not is_settled
end

-- Waits until store and server have settled it. Then there is something to collect, or not.
function Shop.BuyBarrel(tell)
    is_selling = true
    local is_owed = purchase(false)
    while is_owed do
        tell('The chandler has your money, and waits for word from the harbour office.')
        WaitSeconds(3)
        is_owed = purchase(true)  -- asks the server once more, and doesn't charge again
    end
    Shop.AskForGoods()
    is_selling = false
end

return Shop

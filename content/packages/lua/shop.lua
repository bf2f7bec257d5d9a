-- The chandler sells a barrel of lamp oil for real money, through the store of the device. Here that is a
-- stand-in, which charges nobody.

local Shop = {barrel = 4}

local product = '10gems66'
local offers = 0

function Shop.Price() return IapManager.GetProductFormattedPrice(product) end

-- Waits until store and server have settled it. Gives whether the barrel is ours.
function Shop.BuyBarrel()
    if not IapManager.IsProductListValid() then return false end
    offers = offers + 1
    local purchase = IapManager.SyncPurchase(product, offers, false, 0, -1, 0, 1, 0, 0, '', '')
    WaitUntil(function() return purchase.isDone end)
    return IapManager.GetLastErrorCode() == 0
end

return Shop

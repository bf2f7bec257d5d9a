-- The shortest run that meets every server: content came down, the login went through, a request is answered.
function Main()
    print('hello')
end

function MainInit()
    StartCoroutine(function()
        local request = NetReq('get_player', 2003, 2)
        NetSocketProtocol.AddRequest(request)
        WaitUntil(function() return request.isDone end)
        print('answer', request.m_err_code)
        ZRUtil.Quit()
    end)
end

/*
** What the client has added to the library: an end for matches, grammars
** and captures that would take for ever or overflow the machine's stack.
*/

#if !defined(lpwatch_h)
#define lpwatch_h

#include "lua.h"
#include "lauxlib.h"


/* steps between two questions to 'lp_watch' */
#define WORKTURN	1000000

/* steps to analyse one pattern; rules are followed wherever they are
** called, so that a few rules can take 2^250 steps */
#define MAXANALYSIS	5000000


/* may raise an error; called now and then during a long match */
extern void (*lp_watch) (lua_State *L);

/* the machine's stack must not grow below this address */
extern char *lp_stacklimit;

extern long long lp_work;
extern int lp_patience;

#define countwork(L,n) \
  ((lp_work += (n)) >= WORKTURN ? (lp_work = 0, lp_watch(L)) : (void)0)

#define checkroom(L) \
  ((char *)__builtin_frame_address(0) < lp_stacklimit \
     ? (void)luaL_error(L, "stack overflow in a pattern") : (void)0)

/* Analyses have no state at hand and change trees on their way, so they
** come to a quick end instead of raising an error. */
#define beginanalysis()	(lp_patience = MAXANALYSIS)
#define isexhausted()	(lp_patience <= 0 || --lp_patience <= 0)
#define endanalysis(L) \
  (lp_patience <= 0 ? (void)luaL_error(L, "pattern too complex") \
                    : countwork(L, MAXANALYSIS - lp_patience))


#endif

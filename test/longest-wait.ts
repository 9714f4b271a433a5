/** How long a test waits for one thing, in milliseconds. The machine may be busy: only what never comes meets this limit,
 *  and no wait has one of its own. */
export const longestWait = 180_000;

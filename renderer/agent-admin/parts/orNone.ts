/**
 * What can be chosen from, of several lists that are read together: one that can't be read is empty, and takes nothing
 * from the others. The HTTP client has told the user.
 */
export const orNone = <Item>(list: Promise<Item[]>): Promise<Item[]> => list.catch(() => []);

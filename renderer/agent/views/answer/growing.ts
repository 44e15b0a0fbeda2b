import { createContext } from 'react';

/** True inside the block to which the next words of a streaming answer belong. */
export const GrowingBlock = createContext(false);

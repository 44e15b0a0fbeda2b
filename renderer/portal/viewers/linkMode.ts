import { createContext, use } from 'react';

/** Inside an application, links follow the values that were clicked alone, and "in place" is the whole window. */
export type LinkMode = 'viewer' | 'application';

const LinkModeContext = createContext<LinkMode>('viewer');

export const LinkModeProvider = LinkModeContext.Provider;
export const useLinkMode = () => use(LinkModeContext);

import type { ComponentProps } from 'react';
import type { ModernListLayout } from '../../shell/ui/list/ModernListLayout';

/** What the page's tabs have in common: each is a whole list page. */
export interface TabProps {
  layout: Pick<ComponentProps<typeof ModernListLayout>, 'title' | 'tabs' | 'activeTab' | 'onTabChange'>;
}

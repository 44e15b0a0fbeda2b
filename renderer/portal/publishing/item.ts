import type { Id } from '../../contracts/widget';
import { isShownPage } from '../../dashboard/adhoc/workspace/pages';
import { normalizeAdHocSetting } from '../../dashboard/adhoc/workspace/setting';
import { getReport } from '../../services/bi';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import type { ViewedKind } from '../../shell/ui/viewers';

/** What its author publishes, or shows to people outside. */
export interface PublishableItem {
  id: Id;
  title: string;
  kind: ViewedKind;
  /** What its author has to know before people outside get a link to it. */
  linkNote?: string;
}

/** Under which calls the server has it. */
export const ownerOf = ({ kind }: Pick<PublishableItem, 'kind'>) => (kind === 'form' ? 'form' : 'report');

/** The pages of an analysis, of which a single one can go out. Others have none. */
export function usePagesOf({ id, kind }: PublishableItem): { id: string; name: string }[] {
  const { value } = useLoaded(kind === 'adHoc' ? id : undefined, async (analysis) => {
    const { setting } = await getReport(analysis);
    return normalizeAdHocSetting(setting).workspace.pages.filter(isShownPage);
  });
  return value ?? [];
}

/** Where drill-throughs open: beside the page, in its place, in a dialog, or by the page around it. */
import type { Dashboard, DashboardEvents, PenetrationConfig } from '../../contracts/dashboard';
import type { Id } from '../../contracts/widget';
import { buildReportUrl, type LinkValues } from '../../dashboard/records/penetration';
import { getPageServer } from '../../shell/core/serverAddress';
import { getShareUID } from '../../shell/core/shareIdentity';

type JumpRequest = DashboardEvents['_penetrate'][0];

/** Whether an element stands in the content area of the data portal, which opens reports in tabs of its own. */
export function isInDataPortalRightContent(element: Element | null | undefined): boolean {
  return Boolean(element?.closest?.('[class*="dataPortalRightContent"]'));
}

/** What every link of this page knows. */
export function pageValues(): Pick<LinkValues, 'shareUid' | 'origin' | 'serverOrigin' | 'now'> {
  const server = getPageServer()?.url;
  return {
    shareUid: getShareUID(),
    origin: location.origin,
    serverOrigin: server && URL.canParse(server) ? new URL(server).origin : undefined,
    now: new Date(),
  };
}

/** The address to which a click in a dashboard leads, with what was clicked and with the query in force. */
export async function addressOfJump(
  { content, values }: JumpRequest,
  dashboard: Pick<Dashboard, 'charts' | 'getRuntimeParams'>,
  { withQuery = true } = {},
): Promise<string> {
  const query = withQuery ? await dashboard.getRuntimeParams().catch(() => []) : [];
  const control = (id: Id) => {
    try {
      return dashboard.charts[id]?.getCurrentValue?.()[0]?.value;
    } catch {
      return undefined; // a control that was never filled in
    }
  };
  return buildReportUrl(content, { clicked: values ?? [], query, control, ...pageValues() });
}

interface Openers {
  /** The viewer's own element. */
  element: Element | null;
  openAddress(address: string, target?: string): void;
  showInPlace(address: string): void;
  showInDialog(address: string): void;
}

export function openByType(content: PenetrationConfig, address: string, openers: Openers): void {
  if (!address) return;
  if (Number(content.openType) === 2) openers.showInPlace(address);
  else if (Number(content.openType) === 3) openers.showInDialog(address);
  else if (isInDataPortalRightContent(openers.element)) {
    window.parent.postMessage({ type: 'open-url', name: content.reportName, url: address }, location.origin);
  } else openers.openAddress(address);
}

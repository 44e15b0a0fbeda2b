/** Where links of reports lead, and where that opens: beside the page, in its place, in a dialog, or around it. */
import type { DashboardWidget, PenetrationConfig } from '../../contracts/dashboard';
import type { QueryParamValue } from '../../contracts/query';
import type { Id } from '../../contracts/widget';
import { buildReportUrl, type LinkValues } from '../../dashboard/records/penetration';
import { addressQuery } from '../../shell/core/addressQuery';
import { getPageServer } from '../../shell/core/serverAddress';
import { getShareUID } from '../../shell/core/shareIdentity';
import type { LinkMode } from './linkMode';

/** What a running report tells its links. */
export interface LinkSource {
  charts?: Record<string, Pick<DashboardWidget, 'getCurrentValue'>>;
  /** With what the clicked row was asked for, which may not be what is chosen now. */
  askedValues?: readonly QueryParamValue[];
  getRuntimeParams?(): Promise<QueryParamValue[]>;
}

interface Jump {
  content: PenetrationConfig;
  /** Of what was clicked. */
  values: LinkValues['clicked'] | null;
}

/** What every link of this page knows. */
function pageValues(): Pick<LinkValues, 'shareUid' | 'origin' | 'serverOrigin' | 'now'> {
  const server = getPageServer()?.url;
  return {
    shareUid: getShareUID(),
    origin: location.origin,
    serverOrigin: server && URL.canParse(server) ? new URL(server).origin : undefined,
    now: new Date(),
  };
}

/** The address to which a click leads, with what was clicked and, in a viewer, with the query in force. */
export async function addressOfJump(
  { content, values }: Jump,
  source: LinkSource,
  { mode = 'viewer', leavesOutMissing }: { mode?: LinkMode } & Pick<LinkValues, 'leavesOutMissing'> = {},
): Promise<string> {
  const queryOf = async () => source.askedValues ?? (await source.getRuntimeParams?.().catch(() => [])) ?? [];
  const control = (id: Id) => {
    try {
      return source.charts?.[id]?.getCurrentValue?.()[0]?.value;
    } catch {
      return undefined; // a control that nobody has filled in
    }
  };
  const address = buildReportUrl(content, {
    clicked: values ?? [],
    query: mode === 'viewer' ? await queryOf() : [],
    control,
    leavesOutMissing,
    ...pageValues(),
  });
  return mode === 'application' ? withIdentity(address) : address;
}

const IDENTITY = ['share_uid', 'uid', 'sid', '__code'];

/** The pages of an application are seen under the identity with which it was opened. */
function withIdentity(address: string): string {
  if (!address || new URL(address).origin !== location.origin) return address;
  const target = new URL(address);
  const own = addressQuery();
  for (const name of IDENTITY) if (own.has(name)) target.searchParams.set(name, own.get(name) ?? '');
  return target.href;
}

interface Openers {
  /** The viewer's own element. */
  element: Element | null;
  openAddress(address: string, target?: string): void;
  showInPlace(): void;
  showInDialog(): void;
}

const IN_PLACE = 2;
const DIALOG = 3;

export function openByType({ openType, reportName }: PenetrationConfig, address: string, openers: Openers): void {
  if (!address) return;
  if (Number(openType) === IN_PLACE) openers.showInPlace();
  else if (Number(openType) === DIALOG) openers.showInDialog();
  else if (isInDataPortalRightContent(openers.element)) {
    window.parent.postMessage({ type: 'open-url', name: reportName, url: address }, location.origin);
  } else openers.openAddress(address);
}

export function openByMode({ openType }: PenetrationConfig, address: string, openers: Openers): void {
  if (!address) return;
  if (Number(openType) === DIALOG) openers.showInDialog();
  else openers.openAddress(address, Number(openType) === IN_PLACE ? '_self' : '_blank');
}

/** Whether an element stands in the content area of the data portal, which opens reports in tabs of its own. */
export const isInDataPortalRightContent = (element: Element | null | undefined): boolean =>
  Boolean(element?.closest('[class*="dataPortalRightContent"]'));

import { resolveInternalRoute } from '../../../bridge/addresses';
import { getPageServer } from '../../shell/core/serverAddress';
import { Viewer } from '../../shell/ui/Viewer';
import { ReportView } from './ReportView';

const PREVIEWS: Record<string, 'report' | 'form' | undefined> = {
  '/report-preview': 'report',
  '/pcAppShow': 'report',
  '/form-preview': 'form',
};

/** The client's own page behind an address, also behind one at which the server shows it in a browser. */
export const ownRouteOf = (address: string): string | undefined =>
  resolveInternalRoute(address, location.href, undefined, [getPageServer()?.url ?? '']);

/** The report or form that an address of the client leads to. */
export function previewOf(address: string) {
  const route = ownRouteOf(address);
  if (route === undefined) return undefined;
  const { pathname, searchParams } = new URL(route, location.origin);
  const kind = PREVIEWS[pathname];
  const { id, ...query } = Object.fromEntries(searchParams);
  return kind && id ? { kind, id, query } : undefined;
}

/**
 * What a link leads to, inside the page that has the link. A report stands there like any other; a page of others gets a
 * frame in which it runs by itself and reaches nothing of ours.
 */
export function LinkTarget({ address, title = '' }: { address: string; title?: string }) {
  const preview = previewOf(address);
  if (preview?.kind === 'form') return <Viewer kind="form" id={preview.id} query={preview.query} />;
  if (preview) return <ReportView id={preview.id} query={preview.query} />;
  return (
    <iframe
      className="yqt-viewer-frame"
      title={title || address}
      src={address}
      sandbox="allow-scripts allow-forms"
      referrerPolicy="no-referrer"
    />
  );
}

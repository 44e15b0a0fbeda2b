import type { Id } from '../../renderer/contracts/widget';
import { recordOf, recordsIn } from '../../renderer/kernel/records';
import type { StoredReport } from '../data/reportRecords';
import type { SheetRecord } from '../data/sheetRecords';
import { RefusedRequest, type SampleRequest } from '../http';
import type { SampleServer } from '../server';

type Reader = Pick<SampleRequest, 'account' | 'organisationId'>;

/** The report to which a link leads; settings may be kept as a text, with their quotes escaped. */
const LINK = /reportId\\*":\\*"?(\d+)|report-preview\?id=(\d+)/g;

/** What stands in the portal for somebody. */
function published({ areas }: SampleServer, reader: Reader): StoredReport[] {
  const { organisationId } = reader;
  const mayRead = areas.permissions.mayReadEntries(reader);
  const entries = areas.portal.of(organisationId).entries.filter(({ id }) => mayRead('resource', id));
  const ids = entries.flatMap(({ type, pc_src, mobile_src }) => (type < 3 ? [pc_src, mobile_src] : []));
  return ids.flatMap((id) => areas.reports.find(id, organisationId) ?? []);
}

/** The same, and all that it links to. */
export function reportsInPortal(server: SampleServer, reader: Reader): StoredReport[] {
  const all = new Set(published(server, reader));
  for (const { setting } of all) {
    for (const [, linked, previewed] of JSON.stringify(setting ?? '').matchAll(LINK)) {
      const report = server.areas.reports.find(linked ?? previewed, reader.organisationId);
      if (report) all.add(report);
    }
  }
  return [...all];
}

/** The data sheets that a report reads, by all their names in addresses. */
export function sheetsOf(report: Pick<StoredReport, 'setting'> | undefined): string[] {
  const setting = report?.setting;
  const { data } = recordOf(typeof setting === 'string' ? JSON.parse(setting) : setting);
  return recordsIn(recordOf(data).dataConfig).flatMap(({ id, path }) => [String(id), String(path)]);
}

/** A colleague's own sheet, which nobody else finds. */
const ownSheet = ({ areas }: SampleServer, { organisationId }: Reader, id: Id) =>
  areas.dataAssets.all(organisationId).find((one) => String(one.id) === String(id) && one.owner !== undefined);

/**
 * A sheet whose rows somebody may read: also one of a colleague's own, where a report that stands in the portal shows it to
 * him. A link there opens none, since whoever sets it may not know them.
 */
export function readableSheet(server: SampleServer, reader: Reader, id: Id): SheetRecord | undefined {
  const found = server.areas.dataAssets.find(id, reader.organisationId, reader.account);
  if (found) return found;
  const isShown = () => published(server, reader).some((report) => sheetsOf(report).includes(String(id)));
  const own = ownSheet(server, reader, id);
  return own && isShown() ? own : undefined;
}

/** Whoever gives a report a colleague's own sheet must see that, unless it was there `before`: the portal shows it to all. */
export function checkOwnSheets(
  server: SampleServer,
  reader: Reader,
  setting: unknown,
  before: readonly StoredReport[],
): void {
  const known = new Set(before.flatMap(sheetsOf));
  const added = sheetsOf({ setting } as StoredReport).filter((id) => !known.has(id));
  if (added.some((id) => ownSheet(server, reader, id) && !readableSheet(server, reader, id)))
    throw new RefusedRequest(403, '报表里有您看不到的数据表');
}

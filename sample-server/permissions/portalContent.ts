import type { Id } from '../../renderer/contracts/widget';
import { recordOf, recordsIn } from '../../renderer/kernel/records';
import type { StoredReport } from '../data/reportRecords';
import type { SheetRecord } from '../data/sheetRecords';
import type { SampleRequest } from '../http';
import type { SampleServer } from '../server';

type Reader = Pick<SampleRequest, 'account' | 'organisationId'>;

/** The report to which a link leads; settings may be kept as a text, with their quotes escaped. */
const LINK = /reportId\\*":\\*"?(\d+)|report-preview\?id=(\d+)/g;

/** What stands in the portal for somebody, and all that it links to. */
export function reportsInPortal({ areas }: SampleServer, reader: Reader): StoredReport[] {
  const { organisationId } = reader;
  const mayRead = areas.permissions.mayReadEntries(reader);
  const entries = areas.portal.of(organisationId).entries.filter(({ id }) => mayRead('resource', id));
  const ids = new Set(
    entries.flatMap(({ type, pc_src, mobile_src }) => (type < 3 ? [pc_src, mobile_src] : [])).map(String),
  );
  for (const id of ids) {
    const setting = JSON.stringify(areas.reports.find(id, organisationId)?.setting ?? '');
    for (const [, linked, previewed] of setting.matchAll(LINK)) ids.add(String(linked ?? previewed));
  }
  return [...ids].flatMap((id) => areas.reports.find(id, organisationId) ?? []);
}

/** The data sheets that a report reads, by all their names in addresses. */
export function sheetsOf(report: StoredReport | undefined): string[] {
  const setting = report?.setting;
  const { data } = recordOf(typeof setting === 'string' ? JSON.parse(setting) : setting);
  return recordsIn(recordOf(data).dataConfig).flatMap(({ id, path }) => [String(id), String(path)]);
}

/** A sheet whose rows somebody may read: also one of a colleague's own, where a report in the portal shows it to him. */
export function readableSheet(server: SampleServer, reader: Reader, id: Id): SheetRecord | undefined {
  const { dataAssets } = server.areas;
  const found = dataAssets.find(id, reader.organisationId, reader.account);
  if (found) return found;
  const sheet = dataAssets.all(reader.organisationId).find((one) => String(one.id) === String(id));
  const isShown = () => reportsInPortal(server, reader).some((report) => sheetsOf(report).includes(String(id)));
  return sheet?.owner !== undefined && isShown() ? sheet : undefined;
}

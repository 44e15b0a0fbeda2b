import type { Id, Json } from '../../renderer/contracts/widget';
import { recordOf, recordsIn } from '../../renderer/kernel/records';
import type { StoredReport } from '../data/reportRecords';
import type { SheetRecord } from '../data/sheetRecords';
import { RefusedRequest, type SampleRequest } from '../http';
import type { SampleServer } from '../server';

type Reader = Pick<SampleRequest, 'account' | 'organisationId'>;

/** The report to which a link leads; settings may be kept as a text, with their quotes escaped. */
const LINK = /reportId\\*":\\*"?(\d+)|report-preview\?id=(\d+)/g;

const linksIn = (report: StoredReport | undefined): string[] =>
  Array.from(JSON.stringify(report?.setting ?? '').matchAll(LINK), ([, linked, previewed]) =>
    String(linked ?? previewed),
  );

/** The reports with these ids, and all to which they lead. */
function withLinked({ areas }: SampleServer, organisationId: number, ids: readonly string[]): StoredReport[] {
  const all = new Set(ids);
  for (const id of all) {
    for (const linked of linksIn(areas.reports.find(id, organisationId))) all.add(linked);
  }
  return [...all].flatMap((id) => areas.reports.find(id, organisationId) ?? []);
}

/** What stands in the portal for somebody, and all that it links to. */
export function reportsInPortal(server: SampleServer, reader: Reader): StoredReport[] {
  const { areas } = server;
  const { organisationId } = reader;
  const mayRead = areas.permissions.mayReadEntries(reader);
  const entries = areas.portal.of(organisationId).entries.filter(({ id }) => mayRead('resource', id));
  const sources = entries.flatMap(({ type, pc_src, mobile_src }) => (type < 3 ? [pc_src, mobile_src] : []));
  return withLinked(server, organisationId, sources.map(String));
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

/**
 * A report in the portal shows its sheets to everybody, and those of all to which it leads: its author must see them, but for
 * what was there before.
 */
export function checkSheets(server: SampleServer, reader: Reader, report: Json, before: readonly StoredReport[]): void {
  const { organisationId } = reader;
  const shownBy = (reports: readonly StoredReport[]) =>
    [...reports, ...withLinked(server, organisationId, reports.flatMap(linksIn))].flatMap(sheetsOf);
  const known = new Set(shownBy(before));
  const added = new Set(shownBy([report as unknown as StoredReport]).filter((id) => !known.has(id)));
  const own = server.areas.dataAssets.all(organisationId).filter(({ owner }) => owner !== undefined);
  if (own.some(({ id }) => added.has(String(id)) && !readableSheet(server, reader, id)))
    throw new RefusedRequest(403, '报表或它链接的报表里有您看不到的数据表');
}

/** The datasets of a dashboard or report, and how a choice in the picker becomes them. */
import type { PickedData } from '../../../contracts/data';
import type { Id } from '../../../contracts/widget';
import { DATA_SOURCE, type DataNode, type DataSource, getDataSelectionKey } from './dataNodes';

const SOURCES: Record<string, DataSource> = {
  table: 'table',
  dataCenter: 'table',
  data_center: 'table',
  publicsheet: 'table',
  datasheet: 'datasheet',
  myData: 'datasheet',
  my_data: 'datasheet',
  form: 'form',
  formData: 'form',
  form_data: 'form',
};

/** A dataset as its owner holds it; older records name its source in another field. */
export interface KnownData {
  id?: Id;
  name?: string;
  oname?: string;
  type?: unknown;
  source?: unknown;
  dataSourceType?: unknown;
  source_type?: unknown;
  originSource?: unknown;
  public?: boolean;
}

/** Where a record comes from, whichever of its fields says so; empty when none does. */
export function normalizeSource(record: string | Omit<KnownData, 'id'>): DataSource | '' {
  if (typeof record === 'string') return SOURCES[record] ?? '';
  const raw = record.source || record.dataSourceType || record.source_type || record.originSource || record.type;
  const known = SOURCES[String(raw)];
  if (known) return known;
  if (record.public === undefined) return '';
  return record.public ? DATA_SOURCE.dataCenter : DATA_SOURCE.myData;
}

export interface ChosenData {
  key: string;
  id: Id;
  title: string;
  source: DataSource;
  /** Under which the opener has the dataset already. */
  name?: string;
}

/** Kinds of datasets that no picker offers: rows that an author has typed, and web services. */
const OWN_KINDS = [1, 3];

/**
 * The opener's datasets: those that the picker offers, and the others, which it gives back as they came. Of a sheet that
 * the opener uses twice, under two names, the first can be chosen and the second is such another one.
 */
export function splitKnown<Entry extends KnownData>(select: readonly Entry[], sources: readonly DataSource[]) {
  const chosen = new Map<string, ChosenData>();
  const others: Entry[] = [];
  for (const entry of select) {
    const { id, name, oname } = entry;
    const source = normalizeSource(entry) || DATA_SOURCE.dataCenter;
    if (id === undefined || OWN_KINDS.includes(Number(entry.type))) {
      others.push(entry);
      continue;
    }
    const key = getDataSelectionKey(source, id);
    if (!sources.includes(source) || chosen.has(key)) others.push(entry);
    else chosen.set(key, { key, id, title: oname || name || String(id), source, name });
  }
  return { chosen: [...chosen.values()], others };
}

/**
 * The choice after a change: what was chosen before keeps its name and source, also when it was gone for a moment. A
 * sheet that stands in two trees comes from the one in which it was ticked.
 */
export function nextChoice(
  keys: readonly string[],
  nodes: ReadonlyMap<string, DataNode>,
  known: ReadonlyMap<string, ChosenData>,
  ticked: DataSource,
): ChosenData[] {
  return keys.flatMap((key): ChosenData[] => {
    const before = known.get(key);
    if (before) return [before];
    const node = nodes.get(key);
    if (!node || node.type === 'folder' || node.id === undefined) return [];
    return [{ key, id: node.id, title: node.title, source: node.type === 'form' ? 'form' : ticked }];
  });
}

const ORDER: readonly DataSource[] = [DATA_SOURCE.dataCenter, DATA_SOURCE.myData, DATA_SOURCE.formData];

/** The result: by source, each with its own name, or with a new short one in place of a long title. */
export function toPicked(chosen: readonly ChosenData[], newName?: () => string): PickedData[] {
  return ORDER.flatMap((source) => chosen.filter((entry) => entry.source === source)).map(
    ({ id, source, title, name }) => {
      const own = newName ? name || newName() : title;
      const hasOtherName = newName !== undefined && own !== title;
      return { id, type: 5, source, name: own, ...(hasOtherName && { oname: title }), fields: [], params: [] };
    },
  );
}

/** The page on which a data sheet is edited; nothing for data without one. */
export function buildDatasetEditorUrl(dataset: Partial<KnownData>): string {
  const { id } = dataset;
  if (id === undefined || id === '') return '';
  const source = { datasheet: 'datasheet', table: 'publicsheet' }[normalizeSource(dataset) as string];
  const query = new URLSearchParams({ id: String(id), ...(source && { source }), closeOnSave: '0' });
  return `/datasheet-editor?${query}`;
}

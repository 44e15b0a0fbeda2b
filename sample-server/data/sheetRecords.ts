import type { DataAssetTable, DatasheetColumn, SheetParam } from '../../renderer/contracts/data';
import type { Id } from '../../renderer/contracts/widget';
import { mergeColumns } from '../../renderer/kernel/sheetFields';
import type { Clock } from '../moments';
import type { SampleStore, SampleTable, StoredTable } from '../store';
import { type Account, accounts } from './company';

export interface SheetFolder {
  id: number;
  name: string;
  /** The id of the folder around it; absent for a root. */
  parent?: number;
  organisation: number;
  watermark?: number;
  create_time: string;
  update_time: string;
}

/** What the data centre keeps of a sheet beside its rows. */
export interface SheetRecord extends DataAssetTable {
  organisation: number;
  folder: number;
  /** Whose it is: of "my data" only. All others are everybody's who sees the data centre. */
  owner?: number;
  creator: string;
}

export const DATA_CENTRE = 1;
export const MY_DATA = 2;

const FIRST_FOLDERS: [id: number, name: string, parent?: number, watermark?: number][] = [
  [DATA_CENTRE, '数据中心'],
  [MY_DATA, '我的数据'],
  [11, '销售', DATA_CENTRE, 1],
  [12, '供应链', DATA_CENTRE],
  [13, '项目', DATA_CENTRE],
  [14, '生产', DATA_CENTRE],
  [102, '历史项目', 13], // beside the sheet with the same id: folders and sheets are numbered apart
];

/** Whether an account has the right to a sheet. */
type MayUse = (id: Id, reader: Account) => boolean;

/** The folders and records of all data sheets. A table of the store gets its record when somebody first looks. */
export class SheetRecords {
  folders: SheetFolder[] = [];
  readonly #records = new Map<string, SheetRecord>();
  /** The tables as the records know them. */
  readonly #tables = new Map<string, StoredTable>();
  readonly #store: SampleStore;
  readonly #clock: Clock;
  readonly #mayUse: MayUse;
  #lastId = 20_000;

  constructor(store: SampleStore, clock: Clock, isDemo: boolean, mayUse: MayUse) {
    this.#store = store;
    this.#clock = clock;
    this.#mayUse = mayUse;
    for (const organisation of [1, 2]) this.addFirstFolders(organisation, isDemo);
  }

  /** Without samples the two roots alone, which every organisation needs. */
  addFirstFolders(organisation: number, hasSamples = false): void {
    for (const [id, name, parent, watermark] of FIRST_FOLDERS) {
      if (parent && !hasSamples) continue;
      const create_time = this.hoursAgo(1000 - id);
      this.folders.push({ id, name, parent, watermark, organisation, create_time, update_time: create_time });
    }
  }

  hoursAgo = (hours: number) => new Date(this.#clock.now.getTime() - hours * 3_600_000).toISOString();

  newId(): number {
    this.#lastId += 1;
    return this.#lastId;
  }

  all(organisation: number): SheetRecord[] {
    return this.#store.tables(organisation).map((table, place) => this.#recordOf(table, place));
  }

  /** The sheets that an account finds in its trees. Administrators also find those that they may not read. */
  of(organisation: number, reader: Account): SheetRecord[] {
    return this.all(organisation).filter(
      ({ id, owner }) =>
        (owner === undefined || owner === reader.id) &&
        (reader.administers.includes(organisation) || this.#mayUse(id, reader)),
    );
  }

  find(id: unknown, organisation: number, reader: Account): SheetRecord | undefined {
    return this.of(organisation, reader).find((record) => String(record.id) === String(id));
  }

  /** Keeps a new sheet, whose rows the store holds already. */
  add(record: SheetRecord): void {
    this.#records.set(String(record.id), record);
  }

  /** Gives the way back: what stood in a folder that has gone meanwhile comes back at the top. */
  remove(id: number | string): () => void {
    const record = this.#records.get(String(id));
    const top = record && this.#topOf(record.folder, record.organisation);
    this.#records.delete(String(id));
    const restore = this.#store.remove(id);
    return () => {
      restore();
      if (!record || !top) return;
      if (!this.#has(record.folder, record.organisation)) record.folder = top;
      this.add(record);
    };
  }

  /** A folder with all that it holds and this account may see. Gives the way back. */
  removeFolder(folder: SheetFolder, account: Account): () => void {
    const { organisation } = folder;
    const top = this.#topOf(folder.id, organisation);
    const ids = this.inside(folder.id, organisation);
    const restoreSheets = this.of(organisation, account)
      .filter((sheet) => ids.includes(sheet.folder))
      .map(({ id }) => this.remove(id));
    const gone = this.folders.filter((one) => one.organisation === organisation && ids.includes(one.id));
    this.folders = this.folders.filter((one) => !gone.includes(one));
    return () => {
      this.folders.push(...gone);
      if (!this.#has(folder.parent, organisation)) folder.parent = top;
      for (const restore of restoreSheets) restore();
    };
  }

  #has = (folder: number | undefined, organisation: number): boolean =>
    this.folders.some((one) => one.id === folder && one.organisation === organisation);

  #topOf = (folder: number, organisation: number): number =>
    this.inside(MY_DATA, organisation).includes(folder) ? MY_DATA : DATA_CENTRE;

  /** The folder itself and all below it. */
  inside(folder: number, organisation: number): number[] {
    const below = this.folders.filter((entry) => entry.organisation === organisation && entry.parent === folder);
    return [folder, ...below.flatMap(({ id }) => this.inside(id, organisation))];
  }

  #folderNamed(name: string, organisation: number): number {
    const known = this.folders.find((folder) => folder.name === name && folder.organisation === organisation);
    return known?.id ?? this.addFolder(name, DATA_CENTRE, organisation).id;
  }

  addFolder(name: string, parent: number, organisation: number): SheetFolder {
    const create_time = this.hoursAgo(0);
    const folder = { id: this.newId(), name, parent, organisation, create_time, update_time: create_time };
    this.folders.push(folder);
    return folder;
  }

  /** Its source may have another name and other columns by now. What users have set stays. */
  #follow(record: SheetRecord, table: StoredTable): SheetRecord {
    const before = this.#tables.get(String(table.id));
    this.#tables.set(String(table.id), table);
    if (!before || before === table) return record;
    if (record.name === before.name) record.name = table.name;
    record.columns = mergeColumns(record.columns, table.columns.map(toColumn), before.columns.map(toColumn));
    return record;
  }

  #recordOf(table: StoredTable, place: number): SheetRecord {
    const known = this.#records.get(String(table.id));
    if (known) return this.#follow(known, table);
    const { organisation = 1, type = 1 } = table;
    const time = this.hoursAgo(900 - place);
    const record: SheetRecord = {
      id: table.id,
      name: table.name,
      type,
      organisation,
      folder: table.mine ? MY_DATA : this.#folderNamed(table.folder, organisation),
      creator: '林清',
      note: '',
      columns: table.columns.map(toColumn),
      params: paramsOf(table),
      preview_rows: 1000,
      public: !table.mine,
      owner: table.mine ? accounts[0]?.id : undefined,
      source_config:
        type === 1 ? { type: 'db', data_source: 1, sql: `select * from ${table.name}`, params: [] } : undefined,
      connect_mode: 2,
      refresh_type: 1,
      refresh_interval: 60,
      update_type: 0,
      pk_update_type: 0,
      primary_key: '',
      create_time: time,
      update_time: time,
    };
    this.#records.set(String(table.id), record);
    return this.#follow(record, table);
  }
}

const toColumn = (column: SampleTable['columns'][number]): DatasheetColumn => ({
  ...column,
  o_name: column.name,
  produce_type: column.formula ? 2 : 1,
  valid: true,
});

function paramsOf(table: StoredTable): SheetParam[] {
  if ('query' in table) return table.queryParams;
  if ('derive' in table) return [];
  return (table.params ?? []).map(({ name, required = false, default: usual = '' }, place) => ({
    key: String(place),
    name,
    value_type: 2,
    default: usual,
    note: '',
    required,
  }));
}

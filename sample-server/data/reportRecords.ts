import type { Clock } from '../moments';
import { checkOwnIds } from '../ownIds';
import { reports, type SampleReport } from './reports';

export interface ReportFolder {
  id: number;
  name: string;
  /** The id of the folder around it; absent for a root. */
  parent?: number;
  organisation: number;
  /** The order that the user gave its children: "sub_" and the id of a folder, the id of a report. */
  subs_sort: (string | number)[];
  create_time: string;
  update_time: string;
}

/** A report as the server keeps it. */
export interface StoredReport extends Omit<SampleReport, 'folder' | 'watermark'> {
  organisation: number;
  folder: number;
  watermark: number | null;
  publish_status: number;
  create_time: string;
  update_time: string;
}

const ROOT = 1;
const SHEETS = [20, 21, 22];

type Id = unknown;
const isSame = (one: Id, other: Id) => String(one) === String(other);

/** The folders and reports of both organisations. What is changed stays so until the server ends. */
export class ReportRecords {
  folders: ReportFolder[] = [];
  reports: StoredReport[] = [];
  readonly #clock: Clock;
  #lastId = 30_000;

  constructor(clock: Clock, isDemo: boolean) {
    this.#clock = clock;
    checkOwnIds('reports', reports);
    for (const organisation of [1, 2]) this.addFirstFolders(organisation);
    for (const [place, report] of (isDemo ? reports : []).entries()) {
      const { folder, ...record } = structuredClone(report);
      const known = this.folders.find(({ name, organisation }) => name === folder && organisation === 1);
      const time = this.hoursAgo(900 - place);
      this.reports.push({
        watermark: null,
        publish_status: 0,
        ...record,
        organisation: 1,
        folder: (known ?? this.addFolder(folder, ROOT, 1)).id,
        create_time: time,
        update_time: time,
      });
    }
  }

  /** A new report; the server alone says of what organisation it is, and that nobody has asked for its publication. */
  addReport(report: Pick<StoredReport, 'name' | 'type' | 'setting'>, { id: folder, organisation }: ReportFolder) {
    const time = this.hoursAgo(0);
    const own = { id: this.newId(), folder, organisation, publish_status: 0, create_time: time, update_time: time };
    const added: StoredReport = { watermark: null, ...structuredClone(report), ...own };
    this.reports.push(added);
    return added;
  }

  /** Every organisation needs a root. */
  addFirstFolders(organisation: number): void {
    this.addFolder('全部分析', undefined, organisation, ROOT);
  }

  hoursAgo(hours: number): string {
    return new Date(this.#clock.now.getTime() - hours * 3_600_000).toISOString();
  }

  newId(): number {
    this.#lastId += 1;
    return this.#lastId;
  }

  find(id: Id, organisation: number): StoredReport | undefined {
    return this.reports.find((report) => isSame(report.id, id) && report.organisation === organisation);
  }

  /** "all" is the root too. */
  folder(id: Id, organisation: number): ReportFolder | undefined {
    const wanted = id === undefined || id === 'all' ? ROOT : id;
    return this.folders.find((folder) => isSame(folder.id, wanted) && folder.organisation === organisation);
  }

  addFolder(name: string, parent: number | undefined, organisation: number, id = this.newId()): ReportFolder {
    const time = this.hoursAgo(0);
    const folder = { id, name, parent, organisation, subs_sort: [], create_time: time, update_time: time };
    this.folders.push(folder);
    return folder;
  }

  /** The folder itself and all below it. */
  inside(id: number, organisation: number): number[] {
    const below = this.folders.filter((folder) => folder.organisation === organisation && folder.parent === id);
    return [id, ...below.flatMap((folder) => this.inside(folder.id, organisation))];
  }

  /** Gives the way back. */
  removeFolder(id: number, organisation: number): () => void {
    const gone = new Set(this.inside(id, organisation));
    const isGone = (folder: number, of: number) => of === organisation && gone.has(folder);
    const folders = this.folders.filter((folder) => isGone(folder.id, folder.organisation));
    const reports = this.reports.filter((report) => isGone(report.folder, report.organisation));
    this.folders = this.folders.filter((folder) => !folders.includes(folder));
    this.reports = this.reports.filter((report) => !reports.includes(report));
    return () => {
      this.folders.push(...folders.map((folder) => (folder.id === id ? this.#withPlace(folder, 'parent') : folder)));
      this.reports.push(...reports);
    };
  }

  /** Gives the way back. */
  remove(report: StoredReport): () => void {
    this.reports = this.reports.filter((one) => one !== report);
    return () => void this.reports.push(this.#withPlace(report, 'folder'));
  }

  /** What stood in a folder that has gone meanwhile comes back at the top. */
  #withPlace<Entry extends { organisation: number }>(entry: Entry, name: keyof Entry): Entry {
    const around = entry[name];
    const isThere = around === undefined || this.folder(around, entry.organisation);
    return isThere ? entry : { ...entry, [name]: ROOT };
  }

  /** Those of a kind: "spreadsheet" leaves all others out. */
  of(organisation: number, kind?: string): StoredReport[] {
    const own = this.reports.filter((report) => report.organisation === organisation);
    return kind === 'spreadsheet' ? own.filter(({ type }) => SHEETS.includes(type)) : own;
  }

  tree(organisation: number, kind: string | undefined, isSeen: (report: StoredReport) => boolean): object | undefined {
    const root = this.folder(ROOT, organisation);
    const reports = this.of(organisation, kind)
      .filter(isSeen)
      .map(({ setting: _setting, ...report }) => report);
    const nodeOf = ({ parent: _parent, ...folder }: ReportFolder): object => ({
      ...folder,
      subs: this.folders.filter((one) => one.organisation === organisation && one.parent === folder.id).map(nodeOf),
      reports: reports.filter((report) => report.folder === folder.id),
    });
    return root && nodeOf(root);
  }
}

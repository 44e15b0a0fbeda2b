import { isDeepStrictEqual } from 'node:util';
import type { FormField, FormRecord } from '../../renderer/contracts/form';
import type { FormOperation, FormRights } from '../../renderer/contracts/grants';
import { FieldType, type Id, type Json } from '../../renderer/contracts/widget';
import { isRecord, listOf, recordOf } from '../../renderer/kernel/records';
import { RefusedRequest, type SampleRequest } from '../http';
import { page } from '../paging';
import type { SampleServer } from '../server';
import { type Cell, type SampleColumn, timeText } from '../store/tables';
import { type Account, departments } from './company';
import { fieldsOf, type SampleField, type SampleForm, valuesAt } from './forms/sampleForm';

export interface LogEntry {
  id: number;
  operator: string;
  action: 'create' | 'update' | 'approve' | 'unapprove';
  create_time: string;
  /** What an update changed. */
  changes?: { field: string; title: string; old: unknown; new: unknown }[];
}

interface StoredRecord extends FormRecord {
  id: number;
  creator: string;
  /** The account that has made it: names change, and two people may share one. */
  made_by: number;
  last_editor: string;
  /** The accounts that have approved it. */
  approved_by: number[];
  /** All who had to have approved it, whoever has come or gone since. */
  isAudited: boolean;
  logs: LogEntry[];
}

/** One condition of the records page, as it sends them in `filters`. */
interface Filter {
  field: string;
  operator: string;
  value?: unknown;
  dataType?: 'text' | 'number' | 'date';
}

interface Approval {
  approvers: number[];
  policy: string;
  needed: number;
}

const HOUR_MS = 3_600_000;

/** What each row of the data sheet tells of its record, before and behind the fields. */
const OWN_COLUMNS = ['编号', '创建时间'] as const;
/** SQL takes "number" and "Number" for one column. */
const isSameName = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/** A form with its records: what the form pages change, and what the data sheet of the same form reads. */
export class FormRecords {
  readonly form: SampleForm;
  readonly #server: SampleServer;
  #stored?: StoredRecord[];
  #lastId?: number;
  #fields?: SampleField[];
  #schema?: unknown;
  #sheetShape?: string;

  constructor(server: SampleServer, form: SampleForm) {
    this.form = form;
    this.#server = server;
    this.keepSheet();
  }

  /** Gives the data sheet the form's name and a column for each field, as they are now. */
  keepSheet(): void {
    const columns: SampleColumn[] = [
      { name: OWN_COLUMNS[0], data_type: 2, axis_type: 1 },
      ...this.#columns().map(
        ({ name, data_type }) => ({ name, data_type, axis_type: data_type === FieldType.number ? 2 : 1 }) as const,
      ),
      { name: OWN_COLUMNS[1], data_type: 1, axis_type: 1 },
    ];
    const { sheet: id, name } = this.form;
    const shape = JSON.stringify([name, columns]);
    if (shape === this.#sheetShape) return; // what users have set in it stays
    const { store } = this.#server;
    const sheet = { id, name, folder: '表单', live: true, columns, rows: () => this.#rows() };
    if (this.#sheetShape === undefined) store.addNew(sheet);
    else store.add(sheet);
    this.#sheetShape = shape;
  }

  /** The fields that hold a value, of the schema as its author last saved it. */
  get fields(): SampleField[] {
    if (this.#schema !== this.form.schema) {
      this.#schema = this.form.schema;
      this.#fields = fieldsOf(this.form.schema);
    }
    return this.#fields!;
  }

  /** Those outside of groups and lists that take a text or a number. */
  get plainFields(): { key: string; title: string }[] {
    return this.fields.flatMap(({ path, title, field, stored }) =>
      !path.includes('.') && (field.type === 'string' || field.type === 'number') ? [{ key: stored[0]!, title }] : [],
    );
  }

  /** Newest first. */
  get all(): StoredRecord[] {
    this.#stored ??= this.#firstRecords();
    return this.#stored;
  }

  find(id: unknown): StoredRecord {
    const record = this.all.find((entry) => String(entry.id) === String(id));
    if (!record) throw new RefusedRequest(404, '记录不存在或已被删除');
    return record;
  }

  /** The records that a query of the records page asks for, as this reader may see them. */
  select({ query, account }: SampleRequest): FormRecord[] {
    const keyword = (query.search ?? query.keyword ?? '').toLowerCase();
    const searched = query.search_mode === 'fields' && query.search_fields ? query.search_fields.split(',') : undefined;
    const filters = JSON.parse(query.filters || '[]') as Filter[];
    const fits = (record: FormRecord) => {
      if (keyword && !this.#textsOf(record, searched).some((text) => text.toLowerCase().includes(keyword)))
        return false;
      const test = (filter: Filter) => meets(filter, this.#comparedValues(record, filter), this.#textOf(filter.field));
      return !filters.length || (query.filter_logic === 'or' ? filters.some(test) : filters.every(test));
    };
    const own = this.all.filter((record) => this.isOpenTo(record, account));
    const found = own.map((record) => this.shown(record, account)).filter(fits);
    const order = (query.ordering ?? '').split(',').filter(Boolean);
    if (!order.length) return found;
    const keyed = found.map((record) => ({
      record,
      keys: order.map((term) => this.#valuesOf(record, term.replace(/^-/, ''))[0]),
    }));
    keyed.sort((one, other) => {
      for (const [place, term] of order.entries()) {
        const result = compareForOrder(one.keys[place], other.keys[place], term.startsWith('-'));
        if (result) return result;
      }
      return 0;
    });
    return keyed.map(({ record }) => record);
  }

  /** A page of them. Without conditions only its own records are looked at, however many there are. */
  pageOf(request: SampleRequest) {
    const { query, account } = request;
    const hasConditions = query.search || query.keyword || query.ordering || (query.filters ?? '[]') !== '[]';
    if (hasConditions) return page(this.select(request), query);
    const isOpen = this.rightsOf(account).scope === 'all';
    const { results, count } = page(isOpen ? this.all : this.all.filter((one) => this.isOpenTo(one, account)), query);
    return { results: results.map((record) => this.shown(record, account)), count };
  }

  /** A record as the server sends it to this reader. */
  shown(stored: StoredRecord, account: Account): FormRecord {
    const { approved_by, logs: _logs, made_by: _by, isAudited: _is, ...record } = stored;
    const approval = this.approval;
    if (!approval) return { ...record, data: this.#withoutHidden(record.data, account) };
    const progress = progressOf(stored, approval);
    const approval_status = isDone(progress) ? 'audited' : approved_by.length ? 'auditing' : 'unaudited';
    return {
      ...record,
      data: this.#withoutHidden(record.data, account),
      can_approve: approval.approvers.includes(account.id),
      approval_status,
      approval_status_label: { audited: '已审', auditing: '审核中', unaudited: '未审' }[approval_status],
      approval_progress: progress,
    };
  }

  /** The form's simple approval, where its author has switched it on. */
  get approval(): Approval | undefined {
    const extensions = this.form.schema['x-form-extensions'];
    const settings = isRecord(extensions) && isRecord(extensions.approval) ? extensions.approval : {};
    if (settings.mode !== 'simple') return undefined;
    const named = listOf(settings.approvers).map((one) => Number(isRecord(one) ? (one.value ?? one.id) : one));
    const { accounts, organisation } = this.#server.areas;
    const people =
      settings.approverType === 'department'
        ? accounts.peopleOf(1).filter((one) => organisation.memberOf(one).departments.some((id) => named.includes(id)))
        : accounts.everybody.filter(({ id, organisations }) => named.includes(id) && organisations.includes(1));
    // Nobody waits for somebody who has left.
    const approvers = people.filter((one) => organisation.memberOf(one).is_active).map(({ id }) => id);
    const policy = String(settings.approvePolicy ?? 'any');
    return { approvers, policy, needed: policy === 'all' ? Math.max(1, approvers.length) : 1 };
  }

  create(data: unknown, account: Account, aiSource?: Json): StoredRecord {
    const kept = this.#allowed(this.#checked(data), {}, account);
    const time = this.now();
    const record: StoredRecord = {
      id: this.#newId(),
      form_id: this.form.id,
      data: kept,
      creator: account.name,
      made_by: account.id,
      last_editor: account.name,
      create_time: time,
      update_time: time,
      approved_by: [],
      isAudited: false,
      logs: [],
      ...(aiSource ? { ai_source: aiSource } : {}),
    };
    this.log(record, account, 'create');
    this.all.unshift(record);
    return record;
  }

  /** Starts what waits for new records. Whoever has entered these doesn't wait for it. */
  startFlows(ids: readonly number[], account: Account): void {
    const { flowRuns } = this.#server.areas;
    const started = flowRuns.recordsAdded({ account, organisationId: 1 }, this, ids);
    started.catch((failure) => console.error('[SampleServer]', failure));
  }

  /** Never that of a deleted record: others may still refer to it. */
  #newId(): number {
    this.#lastId ??= Math.max(this.form.id * 10_000, ...this.all.map(({ id }) => id));
    this.#lastId += 1;
    return this.#lastId;
  }

  /** Lays the top-level keys of a change over the record; null clears one. */
  update(record: StoredRecord, change: unknown, account: Account): void {
    const checked = this.#checked(change, record.id);
    const before = record.data;
    const after = this.#allowed({ ...before, ...checked }, before, account);
    record.data = Object.fromEntries(
      Object.entries(after).filter(([, value]) => value !== null && value !== undefined),
    );
    record.last_editor = account.name;
    record.update_time = this.now();
    const changes = this.fields.flatMap(({ path, title, stored }) =>
      stored.flatMap((place) => {
        const [old, now] = [valuesAt(before, place), valuesAt(record.data, place)];
        return JSON.stringify(old) === JSON.stringify(now) ? [] : [{ field: path, title, old: old[0], new: now[0] }];
      }),
    );
    this.log(record, account, 'update', changes);
    if (changes.length === 0 || record.approved_by.length === 0) return;
    Object.assign(record, { approved_by: [], isAudited: false }); // nobody has seen it as it is now
    this.log(record, account, 'unapprove');
  }

  remove(ids: unknown[]): void {
    const gone = new Set(ids.map(String));
    this.#stored = this.all.filter(({ id }) => !gone.has(String(id)));
  }

  log(record: StoredRecord, account: Account, action: LogEntry['action'], changes?: LogEntry['changes']): void {
    record.logs.unshift({
      id: record.logs.length + 1,
      operator: account.name,
      action,
      create_time: this.now(),
      ...(changes ? { changes } : {}),
    });
  }

  /** What was done with a record, as far as this reader may see its fields. */
  historyOf({ logs }: StoredRecord, account: Account): LogEntry[] {
    const rights = this.restrictedFields(account);
    return logs.map((entry) => ({
      ...entry,
      ...(entry.changes && { changes: entry.changes.filter(({ field }) => rights[field] !== 'hidden') }),
    }));
  }

  /** The choices that another form takes from this one, of the records and fields that this reader may see. */
  options(valueField: string, labelField: string, account: Account): { value: unknown; label: unknown }[] {
    const found = new Map<unknown, unknown>();
    for (const record of this.openTo(account).map((stored) => this.shown(stored, account))) {
      const labels = this.#valuesOf(record, labelField);
      for (const [place, value] of this.#valuesOf(record, valueField).entries()) {
        if (!found.has(value)) found.set(value, labels[place] ?? value);
      }
    }
    return [...found].map(([value, label]) => ({ value, label }));
  }

  /** Gives false when the account is no approver, or has nothing to approve or take back. */
  approve(record: StoredRecord, account: Account, action: 'approve' | 'unapprove'): boolean {
    const { approval } = this;
    const isApproved = record.approved_by.includes(account.id);
    if (!approval?.approvers.includes(account.id) || isApproved === (action === 'approve')) return false;
    record.approved_by = isApproved
      ? record.approved_by.filter((id) => id !== account.id)
      : [...record.approved_by, account.id];
    record.isAudited = isDone(progressOf({ ...record, isAudited: record.isAudited && !isApproved }, approval));
    this.log(record, account, action);
    return true;
  }

  now = () => this.#server.now.toISOString();

  #firstRecords(): StoredRecord[] {
    const people = this.#server.areas.accounts.peopleOf(1);
    const { approvers = [] } = this.approval ?? {};
    const list = this.form.records(this.#server.now);
    return list.map((data, age) => {
      const account = people[age % people.length]!;
      const time = new Date(this.#server.now.getTime() - (1 + age * 7) * HOUR_MS).toISOString();
      // The newest wait, every third of the older ones too, some are half approved.
      const approved_by = age < 4 || age % 3 === 0 ? [] : age % 3 === 1 ? approvers.slice(0, 1) : [...approvers];
      const entry = (operator: string, action: LogEntry['action'], id: number) => ({
        id,
        operator,
        action,
        create_time: time,
      });
      const logs = [
        ...approved_by.map((id, place) => entry(people.find((one) => one.id === id)?.name ?? '', 'approve', place + 2)),
        entry(account.name, 'create', 1),
      ];
      return {
        id: this.form.id * 10_000 + list.length - age,
        form_id: this.form.id,
        data,
        creator: account.name,
        made_by: account.id,
        last_editor: account.name,
        create_time: time,
        update_time: time,
        approved_by,
        isAudited: this.approval !== undefined && isDone(progressOf({ approved_by, isAudited: false }, this.approval)),
        logs,
        ...(this.approval && age === 2
          ? {
              ai_source: { agent: '表单助手', conversation_id: 'form-701', create_time: time, files: ['出差票据.pdf'] },
            }
          : {}),
      };
    });
  }

  #checked(data: unknown, own?: number): Json {
    if (!isRecord(data)) throw new RefusedRequest(400, '缺少表单数据');
    const { unique } = this.form;
    const value = unique && data[unique];
    if (value && this.all.some((record) => record.id !== own && record.data[unique] === value)) {
      const title = this.fields.find(({ path }) => path === unique)?.title ?? unique;
      throw new RefusedRequest(400, `${title}“${value}”已存在`);
    }
    return data;
  }

  rightsOf(account: Account): FormRights {
    return this.#server.areas.permissions.formRights(this.form.id, account, 1);
  }

  /** Refuses what an account has no right to. */
  demand(operation: FormOperation, account: Account): void {
    if (!this.rightsOf(account).operations.includes(operation)) {
      throw new RefusedRequest(403, '您没有这个表单的相应权限');
    }
  }

  /** The fields that an account may only read, or not see at all. What is said of a group goes for the fields in it. */
  restrictedFields(account: Account): Record<string, 'readonly' | 'hidden'> {
    const { fields } = this.rightsOf(account);
    const rightOf = (path: string): FormRights['fields'][string] => {
      const around = path.slice(0, Math.max(0, path.lastIndexOf('.')));
      return fields[path] ?? (around ? rightOf(around) : 'edit');
    };
    const rights = this.fields.map(({ path }) => [path, rightOf(path)] as const);
    return Object.fromEntries(
      rights.flatMap(([path, right]) => (right === 'edit' ? [] : [[path, right === 'read' ? 'readonly' : right]])),
    );
  }

  /** Whether a record is among those that an account has rights to. */
  isFor({ made_by }: StoredRecord, account: Account): boolean {
    const { scope } = this.rightsOf(account);
    if (scope === 'all' || made_by === account.id) return true;
    const { accounts, organisation } = this.#server.areas;
    const author = accounts.peopleOf(1).find(({ id }) => id === made_by);
    const own = organisation.memberOf(account).departments;
    return (
      scope === 'department' &&
      Boolean(author && organisation.memberOf(author).departments.some((department) => own.includes(department)))
    );
  }

  /** Approvers read what they are to approve, whatever else they have rights to. */
  isOpenTo(record: StoredRecord, account: Account): boolean {
    return this.isFor(record, account) || Boolean(this.approval?.approvers.includes(account.id));
  }

  /** The records that an account may read, where it may read any. */
  openTo(account: Account): StoredRecord[] {
    if (!this.rightsOf(account).operations.includes('see')) return [];
    return this.all.filter((record) => this.isOpenTo(record, account));
  }

  /** What of the form's data sheet an account sees: no more than of the form. */
  sheetLimits(account: Account): { hidden: string[]; records?: number[] } {
    const { operations, scope } = this.rightsOf(account);
    const rights = this.restrictedFields(account);
    const hidden = this.#columns().flatMap(({ path, name }) => (rights[path] === 'hidden' ? [name] : []));
    if (!operations.includes('see')) return { hidden, records: [] };
    if (scope === 'all') return { hidden };
    return { hidden, records: this.all.filter((record) => this.isFor(record, account)).map(({ id }) => id) };
  }

  /**
   * Fields that an account may not write stay as they are stored, whatever it sends. Nobody writes what the form computes:
   * that follows from the other fields, also for whoever may only read it or doesn't see it.
   */
  #allowed(data: Json, stored: Json, account: Account): Json {
    const computed = this.fields.flatMap(({ path, field }) => (isComputed(field) ? path : []));
    const kept = Object.entries(this.restrictedFields(account)).filter(
      ([path, right]) => right === 'hidden' || !computed.includes(path),
    );
    return kept.reduce((changed, [path]) => withStored(changed, stored, path, computed), data);
  }

  #withoutHidden(data: Json, account: Account): Json {
    const hidden = Object.entries(this.restrictedFields(account)).filter(([, right]) => right === 'hidden');
    return hidden.reduce((kept, [path]) => withStored(kept, {}, path), data);
  }

  #valuesOf(record: FormRecord, path: string): unknown[] {
    const field = this.fields.find((entry) => entry.path === path);
    if (field) return field.stored.flatMap((place) => readValues(field.field, record.data, place));
    return valuesAt(record, path); // one of the system's own
  }

  /** A period comes after a day when it starts after it, and before it when it ends before it. */
  #comparedValues(record: FormRecord, { field: path, operator }: Filter): unknown[] {
    const values = this.#valuesOf(record, path);
    const end = operator.startsWith('g') ? 0 : operator.startsWith('l') ? -1 : undefined;
    const { field, stored = [] } = this.fields.find((entry) => entry.path === path) ?? {};
    if (end === undefined || field?.type !== 'range') return values;
    return stored.length > 1 ? values.slice(end).slice(0, 1) : values.map((period) => listOf(period).at(end));
  }

  #textsOf(record: FormRecord, paths = this.fields.map(({ path }) => path)): string[] {
    return paths.flatMap((path) => this.#valuesOf(record, path).map(this.#textOf(path)));
  }

  /** Turns the values of a field into what people read. */
  #textOf(path: string): (value: unknown) => string {
    const field = this.fields.find((entry) => entry.path === path)?.field;
    const { enum: values, enumNames: names } = field ?? {};
    const isPerson = field?.widget === 'employeePicker';
    const list: { id: number; name: string }[] | undefined = isPerson
      ? this.#server.areas.accounts.peopleOf(1)
      : field?.widget === 'departmentPicker'
        ? departments
        : undefined;
    const textOf = (value: unknown): string => {
      if (Array.isArray(value)) return value.map(textOf).join('、');
      if (isRecord(value)) return String(value.name ?? value.label ?? value.id ?? JSON.stringify(value));
      const place = Array.isArray(values) && Array.isArray(names) ? values.indexOf(value) : -1;
      const name =
        place >= 0 ? (names as unknown[])[place] : list?.find(({ id }) => String(id) === String(value))?.name;
      return String(name ?? value ?? '');
    };
    return textOf;
  }

  /** The columns of the data sheet; a range that is stored in two places has two. */
  #columns() {
    return this.fields
      .filter(({ path }) => !this.form.schema.properties[path.split('.')[0] ?? '']?.items)
      .flatMap(({ path, title, field, stored }, place, all) => {
        const isTaken =
          OWN_COLUMNS.some((name) => isSameName(name, title)) ||
          all.findIndex((entry) => isSameName(entry.title, title)) !== place;
        const type = field.type === 'number' ? 2 : /date/i.test(String(field.widget)) ? 1 : 3;
        return stored.map((source, end) => ({
          name: `${title}${isTaken ? `（${path}）` : ''}${stored.length > 1 ? ['开始', '结束'][end] : ''}`,
          data_type: type as 1 | 2 | 3,
          path,
          field,
          source,
        }));
      });
  }

  *#rows(): Generator<Cell[]> {
    const columns = this.#columns().map((column) => ({ ...column, textOf: this.#textOf(column.path) }));
    for (const { id, data, create_time } of this.all) {
      const cells = columns.map(({ field, source, data_type, textOf }): Cell => {
        const [value] = readValues(field, data, source);
        if (value === undefined) return null;
        return data_type === FieldType.number ? Number(value) : textOf(value);
      });
      yield [id, ...cells, timeText(new Date(create_time))];
    }
  }
}

/** How many have approved a record. Once that is all of them it stays so, whoever comes or goes later. */
function progressOf({ isAudited, approved_by }: Pick<StoredRecord, 'isAudited' | 'approved_by'>, approval: Approval) {
  const { approvers, needed, policy } = approval;
  const { length } = approved_by.filter((id) => isAudited || approvers.includes(id));
  return { policy, approved_count: length, required_count: isAudited ? Math.min(length, needed) : needed };
}

const isDone = (progress: ReturnType<typeof progressOf>): boolean => progress.approved_count >= progress.required_count;

/** What people read in a rich text. */
const wordsOf = (markup: unknown): string =>
  String(markup)
    .replace(/<(?:\/(?:p|div|h\d|li|tr|td|th)|br)>/g, ' ')
    .replace(/<[^<>]*>/g, '')
    .replace(/&(amp|lt|gt|nbsp);/g, (_, name: string) => ({ amp: '&', lt: '<', gt: '>' })[name] ?? ' ')
    .replace(/\s+/g, ' ')
    .trim();

/** The values of a field in one place of a record, rich texts without their looks. */
function readValues(field: FormField, data: Json, place: string): unknown[] {
  const values = valuesAt(data, place);
  return field.widget === 'richText' ? values.map(wordsOf) : values;
}

const isComputed = ({ reactions }: FormField): boolean =>
  listOf(reactions).some((rule) => {
    const { dependencies, fulfill } = recordOf(rule);
    return listOf(dependencies).length > 0 && recordOf(recordOf(fulfill).state).value !== undefined;
  });

/** The data with one field as it is stored, or without it; of a list in each of its rows. What was computed anew counts. */
function withStored(data: Json, stored: Json, path: string, computed: readonly string[] = []): Json {
  const [key = '', ...rest] = path.split('.');
  const { [key]: inner, ...others } = data;
  const before = stored[key];
  const computedBelow = computed.flatMap((one) => (one.startsWith(`${key}.`) ? one.slice(key.length + 1) : []));
  const below = (value: unknown, old: unknown) =>
    withStored(recordOf(value), recordOf(old), rest.join('.'), computedBelow);
  if (rest.length === 0 && computed.includes(key) && inner !== undefined) return data;
  if (rest.length === 0) return before === undefined ? others : { ...others, [key]: before };
  if (inner === null && Array.isArray(before)) return data; // all its rows are gone
  if (Array.isArray(inner)) {
    const rows = rowsBefore(inner, listOf(before), rest[0]!, computedBelow);
    return { ...others, [key]: inner.map((row, place) => below(row, rows[place])) };
  }
  return inner === undefined && before === undefined ? data : { ...others, [key]: below(inner, before) };
}

const isPartOf = (part: Json, whole: Json): boolean =>
  Object.entries(part).every(([key, value]) => isDeepStrictEqual(value, whole[key]));

/**
 * For each row of a list the stored row that it was. Rows have no names, but they keep their order, and new ones come last:
 * those that share most belong together, if that is half of what they have, or the value that nobody could write there. What
 * is computed changes with the rest: that it is another value says nothing. A single row that is left between two others is
 * the one that was there; at the end it may be new, and is if it shares nothing. Where as many rows came as there were, they
 * rather are in their places.
 */
function rowsBefore(
  rows: readonly unknown[],
  stored: readonly unknown[],
  fixed: string,
  computed: readonly string[],
): unknown[] {
  const changed = rows.findIndex((row, place) => !isPartOf(recordOf(row), recordOf(stored[place])));
  if (changed < 0) return stored.slice(0, rows.length);
  const [left, storedLeft] = [rows.slice(changed), stored.slice(changed)];
  const sharedBy = (place: number, at: number): string[] => {
    const [row, old] = [recordOf(left[place]), recordOf(storedLeft[at])];
    return Object.keys(row).filter((key) => isDeepStrictEqual(row[key], old[key]));
  };
  const likeness = (place: number, at: number): number => {
    const shared = sharedBy(place, at);
    const keys = Object.keys(recordOf(left[place])).filter((key) => shared.includes(key) || !computed.includes(key));
    // Of a single value nothing is left once it has changed.
    const isInPlace = rows.length === stored.length && place === at;
    const isAlone = keys.length === 1 && isInPlace;
    const isLike = 2 * shared.length >= keys.length || shared.includes(fixed) || isAlone;
    return isLike ? shared.length + (shared.length === keys.length ? 2 : 1) + (isInPlace ? 0.5 : 0) : 0;
  };
  /** What the rows from a place on can share with the stored ones from there on. */
  const best = Array.from({ length: left.length + 1 }, () => new Array<number>(storedLeft.length + 1).fill(0));
  const paired = (place: number, at: number) => {
    const own = likeness(place, at);
    return own > 0 ? own + best[place + 1]![at + 1]! : 0;
  };
  for (const place of [...left.keys()].reverse()) {
    for (const at of [...storedLeft.keys()].reverse()) {
      best[place]![at] = Math.max(paired(place, at), best[place + 1]![at]!, best[place]![at + 1]!);
    }
  }
  let next = 0;
  const found = left.map((_row, place) => {
    const most = best[place]![next]!;
    const at = storedLeft.findIndex((_old, one) => one >= next && most > 0 && paired(place, one) === most);
    if (at >= 0) next = at + 1;
    return at;
  });
  const before = found.map((at, place) => {
    if (at >= 0) return storedLeft[at];
    const isLast = place === left.length - 1;
    const next = (place > 0 ? found[place - 1]! : -1) + 1;
    const isOnly = (place === 0 || next > 0) && (isLast ? storedLeft.length : found[place + 1]) === next + 1;
    return isOnly && (!isLast || sharedBy(place, next).length > 0) ? storedLeft[next] : undefined;
  });
  return [...stored.slice(0, changed), ...before];
}

const idOf = (value: unknown) => (isRecord(value) ? (value.id ?? value.value ?? value.url) : value);

/** Records say in UTC when they were made; people mean a day of their own. */
const localText = (text: string) => (/^[\d-]{10}T[\d:.]+Z$/.test(text) ? timeText(new Date(text)) : text);

const BY_NUMBER = new Intl.Collator('en', { numeric: true });

function compare(found: unknown, expected: unknown, type: Filter['dataType']): number {
  if (type === 'number') return Number(found) - Number(expected);
  const [one, other] = [found, expected].map((value) => localText(String(idOf(value)))) as [string, string];
  if (type !== 'date') return one === other ? 0 : one < other ? -1 : 1;
  // A day equals every moment in it, and the tenth week comes after the second: "2026-10", "2026-2".
  return BY_NUMBER.compare(other.length < '2026-05-06'.length ? one : one.slice(0, other.length), other);
}

function meets({ operator, value, dataType }: Filter, values: unknown[], textOf: (value: unknown) => string): boolean {
  const found = values.flat();
  const is = (test: (result: number) => boolean) => found.some((entry) => test(compare(entry, value, dataType)));
  switch (operator) {
    case 'empty':
      return found.length === 0;
    case 'not_empty':
      return found.length > 0;
    case 'eq':
      return is((result) => result === 0);
    case 'neq':
      return !is((result) => result === 0);
    case 'in':
      return listOf(value).some((one) => found.some((entry) => compare(entry, one, dataType) === 0));
    case 'contains':
      return found.some((entry) =>
        textOf(entry)
          .toLowerCase()
          .includes(String(value ?? '').toLowerCase()),
      );
    case 'gt':
      return is((result) => result > 0);
    case 'gte':
      return is((result) => result >= 0);
    case 'lt':
      return is((result) => result < 0);
    case 'lte':
      return is((result) => result <= 0);
    default:
      throw new RefusedRequest(400, `不支持的条件“${operator}”`);
  }
}

/** Records without a value come last in both directions. */
function compareForOrder(one: unknown, other: unknown, descending: boolean): number {
  if (one === undefined || other === undefined) return Number(one === undefined) - Number(other === undefined);
  const result =
    typeof one === 'number' && typeof other === 'number'
      ? one - other
      : String(idOf(one)).localeCompare(String(idOf(other)), 'zh', { numeric: true });
  return descending ? -result : result;
}

export const referencesTo = (forms: FormRecords[], target: FormRecords, id: Id, account: Account) =>
  forms.flatMap((source) =>
    source.fields.flatMap(({ path, title, field }) => {
      const settings = field.props?.linkedForm;
      if (!isRecord(settings) || String(settings.formId) !== String(target.form.id)) return [];
      const records = source
        .openTo(account)
        .filter(({ data }) =>
          valuesAt(data, path)
            .flat()
            .some((value) => String(idOf(value)) === String(id)),
        )
        .map((record) => source.shown(record, account));
      if (!records.length) return [];
      return {
        form_id: source.form.id,
        form_name: source.form.name,
        source_field: path,
        source_field_title: title,
        display_field: settings.displayField,
        records,
      };
    }),
  );

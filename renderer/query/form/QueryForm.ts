import type { QueryParam, QueryParamValue } from '../../contracts/query';
import type { Id, Json } from '../../contracts/widget';
import { type ControlKind, isChoice, kindOf, layerOf, takesDatasetOptions, takesSeveral } from '../records';
import { isReadWith, type OptionLoader, pairsOf } from './association';
import { narrowingOf, narrowRows, narrows } from './cascade';
import { type CollectUse, chosenValue, isWrong, recordOf } from './collect';
import { initialValue, withEnds } from './initialValue';
import { fixedOptions, type Option, optionOf, optionsOfAnswer, optionsOfRows, type SheetResult } from './options';
import { emptyValue, isEmptyValue, isSameValue, readValue } from './values';

/** What a form knows of one parameter. Controls show it and change nothing in it. */
export interface FormItem {
  readonly param: QueryParam;
  readonly kind: ControlKind;
  /** One value, a list of them, or a pair from one end to the other. */
  readonly value: unknown;
  readonly options: readonly Option[];
  /** Who said so last. */
  readonly source: 'default' | 'address' | 'plan' | 'reader';
  /** More options are on their way. */
  readonly loading: boolean;
}

type Entry = { -readonly [Key in keyof FormItem]: FormItem[Key] } & {
  /** Whether it is known what there is to choose from. Until then every value may be right. */
  isKnown: boolean;
  /** Its options were read with the values of other parameters. */
  isLoaded: boolean;
  /** What its options were narrowed by. */
  narrowing: string;
  /** Counts the questions for options: only the answer to the last one is taken. */
  turn: number;
};

type Change = (ids: Id[]) => void;

interface FormHost {
  load?: OptionLoader;
  now?: () => Date;
}

/**
 * The parameters of a report or dashboard with what is chosen for them. Dialog, panel and phone form show it, each in its
 * own way.
 */
export class QueryForm {
  readonly #entries: readonly Entry[];
  /** With the upper layers of cascades before the lower ones. */
  readonly #byLayer: readonly Entry[];
  readonly #sheets = new Map<string, SheetResult>();
  readonly #listeners = new Set<Change>();

  constructor(
    params: readonly QueryParam[],
    private readonly host: FormHost = {},
  ) {
    const started = Date.now();
    this.#entries = withEnds(params).flatMap((given, place) => {
      const kind = kindOf(given);
      if (kind === undefined) return [];
      const param = { ...given, id: given.id ?? `${started}${place}` };
      const isFixed = isChoice(kind) && !takesDatasetOptions(param);
      const options = isFixed ? fixedOptions(param) : [];
      const state = { isKnown: isFixed, isLoaded: false, narrowing: '', turn: 0 };
      return [{ param, kind, options, value: emptyValue(kind), source: 'default', loading: false, ...state }];
    });
    this.#byLayer = this.#entries.toSorted((one, other) => layerOf(one.param) - layerOf(other.param));
    this.reset();
  }

  /** One for each parameter whose kind has a control. */
  get items(): readonly FormItem[] {
    return this.#entries;
  }

  /** Tells which parameters have changed. Returns the function that ends it. */
  on(change: Change): () => void {
    this.#listeners.add(change);
    return () => this.#listeners.delete(change);
  }

  /** A change of the reader clears all that depends on it; what a plan sets leaves the others alone. */
  setValue(id: Id, value: unknown, by: 'reader' | 'plan'): void {
    const entry = this.#find(id);
    if (!entry) return;
    const given = readValue(entry.kind, value, entry.param);
    const read = by === 'plan' ? this.#kept(entry, given) : this.#offered(entry, given);
    const isSame = isSameValue(read, entry.value);
    entry.value = read;
    entry.source = by;
    if (isSame) return;
    const changed = by === 'reader' ? this.#clearDependants(entry) : [entry, ...this.#narrowBelow(entry)];
    this.#tell(changed);
  }

  /** Takes the rows of datasets. What is chosen stays as long as it is still offered. */
  setSheetData(results: readonly SheetResult[]): void {
    // Of several with one name the first counts.
    for (const result of results.toReversed()) this.#sheets.set(result.name, result);
    const names = new Set(results.map(({ name }) => name));
    const changed = this.#byLayer.filter(
      ({ param, isLoaded }) => takesDatasetOptions(param) && names.has(param.linkSheet ?? '') && !isLoaded,
    );
    for (const entry of changed) {
      const { isKnown, source, value } = entry;
      entry.narrowing = '';
      this.#readOptions(entry);
      entry.value = source === 'plan' ? this.#kept(entry, value) : this.#offered(entry, value);
      const isUntouched = source === 'default' || source === 'address';
      const isLost = !isSameValue(entry.value, value);
      if (isUntouched && (!isKnown || isLost)) this.#begin(entry);
    }
    this.#tell(changed);
  }

  /** The reader opens a list: one that depends on other values is read with these, and one that got no answer anew. */
  async openOptions(id: Id): Promise<void> {
    const entry = this.#find(id);
    if (!entry) return;
    const pairs = pairsOf(entry.param);
    if (pairs.length === 0) {
      if (isChoice(entry.kind) && !this.#sheets.has(entry.param.linkSheet ?? '')) await this.#readSheet(entry);
      return;
    }
    const params = pairs.map(({ sheetParamsValue: name, paramsValue }) => {
      const other = this.#entries.find(({ param }) => param.name === paramsValue);
      return { name, value: '', ...(other && chosenValue(other)) };
    });
    const { linkSheet: name = '' } = entry.param;
    const { id: sheet = '' } = this.#sheets.get(name) ?? {};
    const turn = ++entry.turn;
    try {
      const answer = this.host.load?.(sheet, [], params, {}, 0, name);
      if (!answer) return;
      entry.loading = true;
      this.#tell([entry]);
      const { columns, data } = (await answer)?.response_data ?? {};
      if (turn !== entry.turn || !Array.isArray(columns) || !Array.isArray(data)) return;
      entry.options = optionsOfAnswer({ columns, data }, entry.param);
      entry.isLoaded = true;
      entry.isKnown = true;
      entry.value = entry.source === 'reader' ? this.#offered(entry, entry.value) : this.#kept(entry, entry.value);
    } catch (error) {
      // The list stays as it was.
      console.error('[Query]', error);
    } finally {
      if (turn === entry.turn && entry.loading) {
        entry.loading = false;
        this.#tell([entry]);
      }
    }
  }

  /** Asks again for the rows of a dataset whose first answer was lost. */
  async #readSheet(entry: Entry): Promise<void> {
    const { linkSheet: name = '' } = entry.param;
    const answer = takesDatasetOptions(entry.param) && !entry.loading && this.host.load?.('', [], [], {}, 0, name);
    if (!answer) return;
    entry.loading = true;
    this.#tell([entry]);
    try {
      const { columns = [], data } = (await answer)?.response_data ?? {};
      const recordOf = (row: readonly unknown[]): Json =>
        Object.fromEntries(columns.map((column, place) => [column, row[place]]));
      if (Array.isArray(data)) this.setSheetData([{ name, response_data: data.map(recordOf) }]);
    } catch (error) {
      console.error('[Query]', error);
    } finally {
      entry.loading = false;
      this.#tell([entry]);
    }
  }

  /** The first parameter whose column has numbers, and which got something else. */
  get wrong(): QueryParam | undefined {
    return this.#entries.find(isWrong)?.param;
  }

  /**
   * What is chosen, and which required parameters have nothing. To "submit" and to "read" they are for the host, for a
   * "plan" they are kept as they were chosen.
   */
  collect(use: CollectUse): { values: QueryParamValue[]; missing: QueryParam[] } {
    const records = this.#entries.map((entry) => ({ param: entry.param, ...recordOf(entry, use) }));
    return {
      values: records.flatMap(({ record }) => record ?? []),
      missing: records.flatMap(({ param, isMissing }) => (isMissing ? [param] : [])),
    };
  }

  /** Back to what the form began with. */
  reset(): void {
    this.#fill((entry) => this.#begin(entry));
  }

  /** Shows a saved query. What it doesn't name begins anew, so that the same query comes of it every time. */
  showPlan(values: readonly Json[]): void {
    // Two parameters of one name take two values of that name in turn.
    const left = [...values];
    const own = new Map<Entry, Json>();
    for (const entry of this.#entries) {
      const place = left.findIndex((value) => value?.name === entry.param.name);
      if (place >= 0) own.set(entry, left.splice(place, 1)[0]!);
    }
    this.#fill((entry) => {
      const saved = own.get(entry);
      if (!saved) return this.#begin(entry);
      entry.value = this.#kept(entry, readValue(entry.kind, saved.value, entry.param));
      entry.source = 'plan';
    });
  }

  /** Notes what is chosen. The returned function brings it back. */
  hold(): () => void {
    const held = this.#entries.map(({ turn, value, source, isLoaded, isKnown, options }) => ({
      turn,
      state: { value, source, ...(isLoaded && { isLoaded, isKnown, options }) },
    }));
    return () => {
      this.#entries.forEach((entry, place) => {
        const { turn, state } = held[place]!;
        // A list that was read since, or still is, may lack the value that comes back.
        if (entry.turn !== turn) this.#forgetLoaded(entry);
        Object.assign(entry, state);
      });
      for (const entry of this.#byLayer) {
        if (this.#readOptions(entry) && entry.source !== 'reader') entry.value = this.#kept(entry, entry.value);
      }
      this.#tell(this.#entries);
    };
  }

  #find(id: Id): Entry | undefined {
    return this.#entries.find(({ param }) => String(param.id) === String(id));
  }

  #tell(entries: readonly Entry[]): void {
    if (entries.length === 0) return;
    const ids = entries.map(({ param }) => param.id);
    for (const listener of this.#listeners) listener(ids);
  }

  #fill(set: (entry: Entry) => void): void {
    for (const entry of this.#byLayer) {
      this.#forgetLoaded(entry);
      this.#readOptions(entry);
      set(entry);
    }
    this.#tell(this.#entries);
  }

  #begin(entry: Entry): void {
    const { kind, param, options } = entry;
    const { value, source } = initialValue(kind, param, options, this.host.now?.() ?? new Date());
    entry.value = this.#kept(entry, value);
    entry.source = source;
  }

  /** An answer that is still on its way comes too late. */
  #forgetLoaded(entry: Entry): void {
    if (entry.isLoaded) Object.assign(entry, { options: [], isKnown: false });
    entry.turn++;
    entry.isLoaded = false;
    entry.loading = false;
    entry.narrowing = '';
  }

  /** Takes the options of a parameter from the rows of its dataset. Answers whether there are others than before. */
  #readOptions(entry: Entry): boolean {
    const { param, isLoaded } = entry;
    const sheet = this.#sheets.get(param.linkSheet ?? '');
    if (isLoaded || !sheet || !takesDatasetOptions(param)) return false;
    const narrowing = narrowingOf(param, this.#entries);
    const key = JSON.stringify(narrowing);
    if (key === entry.narrowing) return false;
    entry.narrowing = key;
    entry.options = optionsOfRows(narrowRows(sheet.response_data, narrowing), param);
    entry.isKnown = sheet.response_data.length > 0;
    return true;
  }

  /** What there is of a value among the options, as these have it. */
  #offered({ kind, options, isKnown }: Entry, value: unknown): unknown {
    if (!isChoice(kind) || !isKnown || isEmptyValue(value)) return value;
    if (!takesSeveral(kind)) return optionOf(options, value)?.value ?? '';
    return (value as unknown[]).flatMap((entry) => optionOf(options, entry)?.value ?? []);
  }

  /**
   * The same for what no reader has chosen from the list. A default, a link or a saved query may ask for what has no rows
   * today: without its value it would show those of everybody.
   */
  #kept(entry: Entry, value: unknown): unknown {
    if (!isChoice(entry.kind) || !entry.isKnown) return value;
    const lost = [value].flat().filter((one) => !isEmptyValue(one) && !optionOf(entry.options, one));
    if (lost.length > 0) {
      entry.options = [...entry.options, ...lost.map((one) => ({ name: String(one), value: one }))];
    }
    return this.#offered(entry, value);
  }

  /** What the choice of a parameter narrows, from the upper layers to the lower ones. */
  #narrowBelow(entry: Entry): Entry[] {
    return this.#byLayer.filter((lower) => narrows(entry.param, lower.param) && this.#readOptions(lower));
  }

  /** Clears what depends on a parameter, and what depends on that, each once. */
  #clearDependants(first: Entry): Entry[] {
    const changed = new Set([first]);
    const redrawn = new Set([first]);
    for (const cause of changed) {
      for (const entry of this.#entries) {
        if (changed.has(entry) || !isReadWith(entry.param, cause.param)) continue;
        this.#clear(entry);
        changed.add(entry);
      }
      for (const lower of this.#narrowBelow(cause)) {
        redrawn.add(lower);
        const left = this.#offered(lower, lower.value);
        if (isSameValue(left, lower.value)) continue;
        lower.value = left;
        lower.source = 'reader';
        changed.add(lower);
      }
    }
    return [...new Set([...changed, ...redrawn])];
  }

  #clear(entry: Entry): void {
    // What is still on its way was asked with another value.
    entry.turn++;
    entry.loading = false;
    entry.value = emptyValue(entry.kind);
    entry.source = 'reader';
  }
}

/*
 * Edits one query parameter in a modal form and hands the result to a callback. A table of rows
 * pairs a label with a test of the parameter and a field. A change in a field replaces the edited
 * parameter, settles the members that depend on it, then shows or hides the rows by their tests
 * and refreshes those that show. Columns, dataset parameters and sheets are read when rows update,
 * so they have to be set before the dialog is shown. Reading a chosen dataset runs alongside and
 * ends in another refresh. The modal is built when first shown and kept until it is destroyed or
 * the language changes.
 */
import './designer.css';
import type { QueryParam } from '../../contracts/query';
import { FieldType } from '../../contracts/widget';
import { formatDate } from '../../kernel/dates';
import { deepCopy } from '../../kernel/records';
import { h } from '../../widgets/base/h';
import { needsOperand, operatorsOf } from '../../widgets/conditions/operators';
import { parseDate } from '../../widgets/dates/dateText';
import { LmFormItem } from '../../widgets/form/LmFormItem';
import { LmModal } from '../../widgets/modal/LmModal';
import {
  COLUMN_FILTER,
  type ControlKind,
  DATASET_PARAMETER,
  DATE_PATTERNS,
  DEFAULT_PATTERN,
  isChoice,
  isDate,
  isTextRange,
  kindOf,
  patternOf,
  relativeDatesFor,
  STYLE_TYPE,
  takesDatasetOptions,
  takesSeveral,
} from '../records';
import { getLang, type TextKey, t } from '../texts';
import { association, cascade, fixedChoices, type Sheet } from './choiceSources';
import { type Draft, dateField, type Entry, type Field, radioField, selectField, textField, yesOrNo } from './fields';
import { layersFor, NO_CASCADE, usesSheet } from './links';

/** A column or a dataset's parameter that a parameter can stand for. */
export interface Target extends Entry {
  /** Of a column: 1 date, 2 number, 3 text. */
  data_type?: number | string;
  /** Of a dataset's parameter: 2 date. */
  type?: number | string;
  format?: string;
}

/** Reads the columns and parameters of a dataset, by the value that it has in the list. */
export type SheetLoader = (value: never) => Promise<{ columns?: readonly Entry[]; params?: readonly Entry[] }>;

/**
 * The two codings differ: 2 is a date for a dataset's parameter but a number for a column, so a
 * type means nothing until it is known which of the two it belongs to.
 */
const DATE_PARAMETER = 2;

/** In the order in which authors choose from them. */
const NAMES: Readonly<Record<keyof typeof STYLE_TYPE, TextKey>> = {
  SELECT: 'xialadanxuan',
  MULTI_SELECT: 'xialaduoxuan',
  RADIO: 'danxuankuang',
  CHECKBOX: 'fuxuankuang',
  INPUT: 'shurukuang',
  NUMBER_RANGE: 'shuzifanwei',
  TEXT_RANGE: 'wenbenfanwei',
  DATE_PICKER: 'riqixuanze',
  DATE_RANGE: 'riqifanwei',
};
/**
 * Object.entries keeps the order of NAMES, so that order is what the author sees, and it also
 * decides which control comes first when one has to be replaced.
 */
const KIND_NAMES = Object.entries(NAMES).map(([kind, name]) => [STYLE_TYPE[kind as keyof typeof NAMES], name] as const);

export const kindName = (param: Pick<QueryParam, 'styleType'>): string =>
  t(KIND_NAMES.find(([kind]) => kind === kindOf(param))?.[1]);

/**
 * Records may hold these codes as text or as numbers, hence the conversion before each comparison
 * here and below.
 */
const isColumn = ({ type }: QueryParam) => Number(type) === COLUMN_FILTER;
const typeOf = (param: QueryParam) => Number(param.valueType);
/**
 * Whatever is neither a date nor a number counts as text, so a column whose type is still empty
 * does too.
 */
const isText = (param: QueryParam) => typeOf(param) !== FieldType.date && typeOf(param) !== FieldType.number;

/**
 * The type sits in a different member for each use, and only the one that matches the use counts.
 */
const typeOfTarget = (param: QueryParam) => (isColumn(param) ? param.valueType : param.paramsValueType);

/** The controls that suit what a parameter stands for. While that is unknown, all of them. */
function kindsFor(param: QueryParam): Entry[] {
  const type = typeOfTarget(param);
  // With a type of 2 a dataset's parameter is of dates, while a column with the same 2 is not.
  const isOfDates = Number(type) === (isColumn(param) ? FieldType.date : DATE_PARAMETER);
  const suits = (kind: ControlKind) => {
    // An empty type rules nothing out, so the author can pick the control before the column.
    if (!type) return true;
    // Dates and the rest never mix: a date gets date controls alone, and a date control is offered
    // for nothing else.
    if (isOfDates || isDate(kind)) return isOfDates && isDate(kind);
    // Only a column is held to its type here: a text column loses the number range, while a
    // dataset's parameter that isn't a date keeps it.
    return kind !== STYLE_TYPE.NUMBER_RANGE || !isColumn(param) || Number(type) === FieldType.number;
  };
  // The values are strings because the record's styleType is compared with them as a string.
  return KIND_NAMES.filter(([kind]) => suits(kind)).map(([kind, name]) => ({ name: t(name), value: String(kind) }));
}

/**
 * Serves both as the start of a new parameter and as the defaults under an older record that lacks
 * some members. The id 0 is falsy, which makes submit give out a real one. The nested objects are
 * shared, so it has to be deeply copied before use.
 */
const NEW_PARAM: QueryParam = {
  id: 0,
  name: '',
  type: 1,
  linkColumn: '',
  valueType: '',
  paramsValueType: '',
  styleType: '10',
  conditionType: 1,
  ignoreCase: 0,
  quoteType: 0,
  optionsType: 1,
  options: [],
  linkSheet: '',
  sheetOptions: { actual: '', show: '' },
  order: 0,
  cascadeOption: NO_CASCADE,
  associationParamsOption: { open: false, assParams: [] },
  defaultValue: '',
  customDefaultValue: '',
  rangeType: 1,
  dateFormat: DEFAULT_PATTERN,
  dateDefaultValueType: 1,
  dateRangeType: 1,
  required: 0,
  batchExportPrint: 0,
  defaultScheme: 0,
};

/**
 * The members that hold written dates. The relative defaults of a range, dateStartDefaultValue and
 * dateEndDefaultValue, are not among them, since they hold a choice from a list and must not be
 * parsed.
 */
const DATE_TEXTS = ['defaultValue', 'dateStartDValue', 'dateEndDValue', 'dateStartValue', 'dateEndValue'] as const;
/**
 * The same number marks an author's own default in defaultValue, for choices and text fields, and
 * a fixed date in dateDefaultValueType.
 */
const FIXED = 3;

/** The control that a record has is offered, whatever suits its column. */
const withOwnKind = (param: QueryParam, kinds: Entry[]): Entry[] => {
  // Without this the select would show nothing for an older record whose control no longer suits
  // its column. A kind that kindOf doesn't know is not added, as there is no name to show for it.
  const own = String(param.styleType);
  const isOffered = kinds.some(({ value }) => value === own) || kindOf(param) === undefined;
  return isOffered ? kinds : [...kinds, { name: kindName(param), value: own }];
};

/** Another pattern writes the same dates. */
function withPattern(param: QueryParam, pattern: string): Partial<QueryParam> {
  // defaultValue holds a date only when the default is a fixed one. Otherwise it may hold a
  // relative date, which has to stay as it is.
  const isFixed = Number(param.dateDefaultValueType) === FIXED;
  const texts = DATE_TEXTS.filter((key) => key !== 'defaultValue' || isFixed).flatMap((key) => {
    // The text is still in the old pattern, so it is parsed with that one. A text that can't be
    // parsed is left out of the result, and the record then keeps it unchanged.
    const date = parseDate(param[key], patternOf(param));
    return date ? [[key, formatDate(date, pattern)]] : [];
  });
  return { ...Object.fromEntries(texts), dateFormat: pattern };
}

/**
 * One line of the form. Its test decides both whether the line is seen and whether its required
 * member is checked on submit.
 */
interface Row {
  label: TextKey;
  shows(param: QueryParam): boolean;
  field: Field;
  /** The member that can't be empty, and what the author reads when it is. */
  required?: ['name' | 'linkColumn', TextKey];
}

const always = () => true;
/**
 * Turns a test of a control kind into a test of a record, so that rows can be given either sort in
 * the same place.
 */
const ofKind = (test: (kind: ControlKind | undefined) => boolean) => (param: QueryParam) => test(kindOf(param));
const isKind = (kind: ControlKind) => ofKind((own) => own === kind);
const isDatePicker = isKind(STYLE_TYPE.DATE_PICKER);
const isDateRange = isKind(STYLE_TYPE.DATE_RANGE);
/**
 * The type is 2 for a relative date and 3 for a fixed one. It counts only while the control is one
 * of dates, because the member stays in the record when the control changes.
 */
const hasDefaultDate = (type: number) => (param: QueryParam) =>
  ofKind(isDate)(param) && Number(param.dateDefaultValueType) === type;

/** Defines one parameter. The record is changed only when the author confirms. */
export class DesignParamsDialog {
  /**
   * The rows look these up anew on each update, so a later assignment shows at the next one
   * without building the form again.
   */
  columns: readonly Target[] = [];
  datasetParams: readonly Target[] = [];
  sheets: readonly Sheet[] = [];
  loadSheet?: SheetLoader;
  /** The list that the parameter stands in. */
  #all: readonly QueryParam[] = [];
  /**
   * Replaced by a new object on each change and never written to in place while it is still
   * NEW_PARAM, whose values must last. Fields therefore have to read it through the draft rather
   * than keep a reference.
   */
  #param = NEW_PARAM;
  #done?: (param: QueryParam) => void;
  #modal?: LmModal;
  /**
   * The language in which the present form was built. Labels, messages and the options of radio
   * groups are translated once, during the build.
   */
  #language = '';
  /** Those whose lists hang in the page. */
  readonly #owned: { destroy(): void }[] = [];
  /**
   * In the order of the definitions, so the first is the name, which gets the focus on opening.
   */
  #rows: { row: Row; item: LmFormItem; update: () => void }[] = [];
  /** The columns and parameters of the chosen dataset. */
  #sheet: Pick<Sheet, 'columns' | 'params'> = {};
  /** Counts the datasets that were asked for: only the last one matters. */
  #turn = 0;

  /** Opens with a copy of a parameter, or with a new one. */
  show(param: QueryParam | undefined, all: readonly QueryParam[], done: (param: QueryParam) => void): void {
    this.#all = all;
    this.#done = done;
    // The record is spread last, so its own members win and the defaults only fill gaps. Copying
    // both sides keeps edits out of the caller's list until submit.
    this.#param = { ...deepCopy(NEW_PARAM), ...(param && deepCopy(param)) };
    // Translated texts are fixed in the built widgets, so another language needs a new form. On
    // the very first call there is nothing to destroy yet.
    if (this.#language !== getLang()) this.destroy();
    this.#language = getLang();
    this.#modal ??= this.#build();
    this.#modal.setTitle(t(param ? 'bianjicanshu' : 'tianjiacanshu'));
    // The form is reused, so the items may still hold what an earlier submit put into them for
    // another parameter.
    for (const { item } of this.#rows) item.setValue(undefined);
    this.#update();
    // Runs without waiting up to its first await, so the columns that came with the list are in
    // place before the modal opens. A failed read is caught inside, which is why the promise can
    // be dropped.
    void this.#readSheet();
    this.#modal.open();
    this.#rows[0]?.item.rootElement.querySelector('input')?.focus();
  }

  destroy(): void {
    // splice empties the list while handing out its widgets, so a second call finds none and
    // nothing is destroyed twice. With the modal unset, the next show builds everything again.
    for (const widget of this.#owned.splice(0)) widget.destroy();
    this.#modal?.destroy();
    this.#modal = undefined;
  }

  /** False keeps the dialog open: something is missing. */
  submit(): boolean {
    const param = this.#param;
    // Two rows require linkColumn, one for columns and one for dataset parameters. Checking only
    // the rows that show keeps the hidden twin from reporting the same gap.
    const checks = this.#rows.filter(({ row }) => row.required && row.shows(param));
    // filter runs through all the checks, where a search that stops early would leave later rows
    // without their message. Values are trimmed first, so a name of blanks counts as empty.
    const faulty = checks.filter(({ item, row }) => {
      item.setValue(param[row.required![0]].trim());
      return item.validate();
    });
    faulty[0]?.item.rootElement.querySelector<HTMLElement>('input, [tabindex]')?.focus();
    if (faulty.length > 0) return false;
    // An existing id is kept, since the list finds the old record by it. The callback gets a new
    // object with the trimmed name.
    this.#done?.({ ...param, name: param.name.trim(), id: param.id || this.#newId() });
    return true;
  }

  #newId(): number {
    let id = Date.now();
    // Starts from the clock and counts up past ids in use: if it reads 1000 while 1000 and 1001
    // are taken, the result is 1002.
    while (this.#all.some((other) => Number(other.id) === id)) id++;
    return id;
  }

  #build(): LmModal {
    const form = h('div', 'lmparams-definition').el;
    // The getter below has the draft as its own this, so this arrow function carries the dialog's
    // parameter to it.
    const read = () => this.#param;
    const draft: Draft = {
      get param() {
        return read();
      },
      change: (values) => this.#change(values),
      own: (widget) => {
        this.#owned.push(widget);
        return widget;
      },
    };
    // Fields are built once, all of them, including those that won't show at first. Only the
    // update function that each returns runs again later.
    this.#rows = this.#definitions().map((row) => {
      const rules = row.required && [{ required: true, message: t(row.required[1]) }];
      const item = new LmFormItem(form, { label: t(row.label), labelWidth: 150, rules: rules || [] });
      return { row, item, update: row.field(item.controlContainer, draft) };
    });
    return new LmModal({
      content: form,
      width: 640,
      centered: true,
      maskClosable: false,
      okText: t('queding2'),
      cancelText: t('quxiao2'),
      onOk: () => this.submit(),
    });
  }

  #change(values: Partial<QueryParam>): void {
    const before = this.#param;
    // A new object, so the corrections below leave the former state intact for the comparisons
    // with it.
    this.#param = { ...before, ...values };
    // A control that doesn't suit the new column gives way to the first one that does. Older records may have such a one.
    const kinds = kindsFor(this.#param);
    // Compared as text, so 1 from a list and '1' from a record are the same type and don't count
    // as a change.
    const isOther = String(typeOfTarget(this.#param) ?? '') !== String(typeOfTarget(before) ?? '');
    // Going from a text column to a date column with a plain input, the list holds only date
    // controls and the date picker, its first, takes over. When the use is switched the type
    // becomes empty, everything suits, and the control stays.
    if (isOther && !kinds.some(({ value }) => value === String(this.#param.styleType)))
      this.#param.styleType = String(kinds[0]?.value);
    // A default such as 1 for the first choice means nothing to a date control, nor a date to a
    // list, so crossing between the two drops it.
    if (isDate(kindOf(before)) !== isDate(kindOf(this.#param))) this.#param.defaultValue = '';
    if (isText(before) !== isText(this.#param)) this.#param.conditionType = 1; // the others mean something else now
    // Only the rows whose required member was just changed are reset; the others keep the state
    // that the last submit gave them.
    for (const { row, item } of this.#rows) if (row.required && row.required[0] in values) item.setValue(undefined);
    this.#update();
  }

  #update(): void {
    for (const { row, item, update } of this.#rows) {
      // Hidden rows aren't refreshed and may go stale. That does no harm, because a row that comes
      // into view is updated in the same pass.
      const isShown = row.shows(this.#param);
      item.rootElement.hidden = !isShown;
      if (isShown) update();
    }
  }

  /** Reads what the chosen dataset has. What came with the list stands in where it can't be read. */
  async #readSheet(): Promise<void> {
    // The record keeps the name of the dataset, while the loader wants the value that the list has
    // for that name.
    const sheet = this.sheets.find(({ name }) => name === this.#param.linkSheet);
    // Counted before the early return, so choosing no dataset also outdates a read that is still
    // under way.
    const turn = ++this.#turn;
    this.#sheet = sheet ?? {};
    this.#update();
    if (!sheet || !this.loadSheet) return;
    try {
      const read = await this.loadSheet(sheet.value as never);
      // Answers may arrive out of order. If dataset B was chosen while A was loading, A carries
      // turn 1 against a current 2 and is dropped.
      if (turn !== this.#turn) return;
      this.#sheet = read;
      this.#update();
    } catch (error) {
      console.warn('[Query]', error);
    }
  }

  #definitions(): Row[] {
    // Records refer to columns by name, so the name serves as the value too.
    const names = (entries: readonly Entry[] = []) => entries.map(({ name }) => ({ name, value: name }));
    const sheetColumn = (part: 'show' | 'actual'): Field =>
      selectField(part, () => names(this.#sheet.columns), {
        hasNames: true,
        read: ({ sheetOptions }) => sheetOptions?.[part],
        // The later spreads win: empty texts first, then what the record has, then the part just
        // chosen. Setting one part so keeps the other, even when the record had no sheetOptions.
        change: (entry, { param }) => ({
          sheetOptions: { actual: '', show: '', ...param.sheetOptions, [part]: entry?.name ?? '' },
        }),
      });
    const relative = (key: string) => selectField(key, (param) => relativeDatesFor(patternOf(param)));
    const isFixedChoice = (param: QueryParam) => isChoice(kindOf(param)) && !takesDatasetOptions(param);
    // The field for an author's own values appears only after that entry was picked as the default
    // of a choice.
    const hasOwnDefault = (param: QueryParam) => isChoice(kindOf(param)) && Number(param.defaultValue) === FIXED;
    return [
      { label: 'chaxunmingcheng', shows: always, field: textField('name'), required: ['name', 'qingshurumingcheng'] },
      {
        label: 'yongtu',
        shows: always,
        field: radioField(
          'type',
          () => [
            { name: t('lieshaixuan'), value: COLUMN_FILTER },
            { name: t('shujujicanshu'), value: DATASET_PARAMETER },
          ],
          () => ({ linkColumn: '', valueType: '', paramsValueType: '' }),
        ),
      },
      {
        label: 'guanlianlie',
        shows: isColumn,
        required: ['linkColumn', 'qingxuanzelie'],
        field: selectField('linkColumn', () => this.columns, {
          hasNames: true,
          // The record has the name but the select works with the entry's value. For a column that
          // is gone the name itself is returned, and hasNames keeps it in sight.
          read: ({ linkColumn }) => this.columns.find(({ name }) => name === linkColumn)?.value ?? linkColumn,
          change: (entry) => {
            // Clearing the choice gives no entry, and both members then become empty texts.
            const { name = '', data_type = '' } = (entry as Target | undefined) ?? {};
            return { linkColumn: name, valueType: data_type };
          },
        }),
      },
      {
        label: 'zhileixing',
        shows: isColumn,
        field: selectField(
          'valueType',
          () => [
            { name: t('riqi'), value: FieldType.date },
            { name: t('shuzi'), value: FieldType.number },
            { name: t('wenben'), value: FieldType.text },
          ],
          {
            // A type that the column itself states can't be overruled. The author may set it only
            // where the column has none.
            isDisabled: ({ linkColumn }) => Boolean(this.columns.find(({ name }) => name === linkColumn)?.data_type),
          },
        ),
      },
      {
        label: 'shujujicanshu',
        shows: (param) => !isColumn(param),
        required: ['linkColumn', 'qingxuanzecanshu'],
        field: selectField('linkColumn', () => this.datasetParams, {
          hasNames: true,
          read: ({ linkColumn }) => this.datasetParams.find(({ name }) => name === linkColumn)?.value ?? linkColumn,
          change: (entry) => {
            const { name = '', type = '', format } = (entry as Target | undefined) ?? {};
            // Only a date parameter with a format of its own brings a pattern along. In other
            // cases dateFormat is missing from the change, and the present pattern stays.
            const isOfDates = Number(type) === DATE_PARAMETER && format;
            return { linkColumn: name, paramsValueType: type, ...(isOfDates && { dateFormat: format }) };
          },
        }),
      },
      {
        label: 'zhileixing',
        shows: (param) => !isColumn(param),
        field: selectField('paramsValueType', () => [
          { name: t('wenben'), value: 1 },
          { name: t('riqi'), value: DATE_PARAMETER },
          { name: t('shuzi'), value: 3 },
        ]),
      },
      {
        label: 'chaxunyangshi',
        shows: always,
        field: selectField('styleType', (param) => withOwnKind(param, kindsFor(param)), {
          // The condition goes back to the first one with each new control, as only a plain input
          // lets the author choose it.
          change: (entry) => ({ styleType: String(entry?.value), conditionType: 1 }),
        }),
      },

      {
        label: 'kexuanzhi',
        shows: ofKind(isChoice),
        field: radioField('optionsType', () => [
          { name: t('gudingxuanxiang'), value: 1 },
          { name: t('shujuji'), value: 2 },
        ]),
      },
      { label: 'gudingxuanxiang', shows: isFixedChoice, field: fixedChoices },
      {
        label: 'shujuji',
        shows: takesDatasetOptions,
        field: selectField(
          'linkSheet',
          () => this.sheets.map(({ name, oname, value }) => ({ name: oname ? `${name}【${oname}】` : name, value })),
          {
            hasNames: true,
            read: ({ linkSheet }) => this.sheets.find(({ name }) => name === linkSheet)?.value ?? linkSheet,
            change: (entry) => {
              const { name = '' } = this.sheets.find(({ value }) => value === entry?.value) ?? {};
              // The new linkSheet reaches the parameter only after this function has returned its
              // values. Reading at once would look up the former dataset, so the read is put off
              // to a microtask.
              queueMicrotask(() => void this.#readSheet());
              // The layer was counted among parameters of the former dataset, so the cascade is
              // closed along with the change.
              return { linkSheet: name, cascadeOption: NO_CASCADE };
            },
          },
        ),
      },
      { label: 'xianshizhi', shows: takesDatasetOptions, field: sheetColumn('show') },
      { label: 'shijizhi', shows: takesDatasetOptions, field: sheetColumn('actual') },
      {
        label: 'paixu',
        shows: takesDatasetOptions,
        field: radioField('order', () => [
          { name: t('moren'), value: 0 },
          { name: t('shengxu'), value: 1 },
          { name: t('jiangxu'), value: 2 },
        ]),
      },
      {
        label: 'kexuanzhijilian',
        // Needs an earlier parameter on the same dataset: with two of them the layers offered are
        // 2 and 3, with none the row is hidden, unless the parameter is itself a first layer.
        shows: (param) => takesDatasetOptions(param) && layersFor(param, this.#all).length > 0,
        field: cascade(() => this.#all),
      },
      {
        label: 'canshuzhiguanlian',
        // Depends on what the dataset turned out to have, so this row may appear only when the
        // read has finished.
        shows: (param) =>
          (isKind(STYLE_TYPE.SELECT)(param) || isKind(STYLE_TYPE.MULTI_SELECT)(param)) &&
          usesSheet(param, param.linkSheet) &&
          Boolean(this.#sheet.params?.length),
        field: association(
          () => this.#sheet.params ?? [],
          () => this.#all,
        ),
      },

      {
        label: 'morenzhi',
        shows: ofKind(isChoice),
        field: selectField('defaultValue', (param) => [
          { name: t('wu'), value: '' },
          { name: t('diyige'), value: 1 },
          ...(takesSeveral(kindOf(param)) ? [{ name: t('quanbu'), value: 2 }] : []),
          { name: t('zidingyi'), value: FIXED },
        ]),
      },
      { label: 'zidingyizhi', shows: hasOwnDefault, field: textField('customDefaultValue', 'duogezhidouhao') },
      { label: 'morenzhi', shows: isKind(STYLE_TYPE.INPUT), field: defaultText },

      {
        label: 'riqigeshi',
        shows: ofKind(isDate),
        field: selectField('dateFormat', patterns, {
          hasNames: true,
          // Goes through withPattern so that the dates already in the record are rewritten
          // together with the pattern that they are parsed by.
          change: (entry, { param }) => withPattern(param, String(entry?.value ?? DEFAULT_PATTERN)),
        }),
      },
      {
        label: 'morenzhi',
        shows: ofKind(isDate),
        field: radioField(
          'dateDefaultValueType',
          () => [
            { name: t('wu'), value: 1 },
            { name: t('xiangduiriqi'), value: 2 },
            { name: t('gudingriqi'), value: FIXED },
          ],
          () => ({ defaultValue: '' }),
        ),
      },
      {
        label: 'xiangduiriqi',
        // This row and the next one write to the same defaultValue, one a relative date and the
        // other a written one. The radio group above empties it on each switch, so neither sees
        // the other's content.
        shows: (param) => isDatePicker(param) && hasDefaultDate(2)(param),
        field: relative('defaultValue'),
      },
      {
        label: 'gudingriqi',
        shows: (param) => isDatePicker(param) && hasDefaultDate(FIXED)(param),
        field: dateField('defaultValue'),
      },
      {
        label: 'qishiriqi',
        // Ranges keep relative and fixed defaults in separate members, unlike the single date.
        shows: (param) => isDateRange(param) && hasDefaultDate(2)(param),
        field: relative('dateStartDefaultValue'),
      },
      {
        label: 'jieshuriqi',
        shows: (param) => isDateRange(param) && hasDefaultDate(2)(param),
        field: relative('dateEndDefaultValue'),
      },
      {
        label: 'qishiriqi',
        shows: (param) => isDateRange(param) && hasDefaultDate(FIXED)(param),
        field: dateField('dateStartDValue'),
      },
      {
        label: 'jieshuriqi',
        shows: (param) => isDateRange(param) && hasDefaultDate(FIXED)(param),
        field: dateField('dateEndDValue'),
      },
      {
        label: 'kexuanfanwei',
        shows: ofKind(isDate),
        field: radioField('dateRangeType', () => [
          { name: t('buxianzhi'), value: 1 },
          { name: t('xianzhi'), value: 2 },
        ]),
      },
      ...(['dateStartValue', 'dateEndValue'] as const).map(
        (key, at): Row => ({
          label: at === 0 ? 'zuizaoriqi' : 'zuiwanriqi',
          // The bounds are offered for both date controls, but only while the range is set to
          // limited.
          shows: (param) => isDate(kindOf(param)) && Number(param.dateRangeType) === 2,
          field: dateField(key),
        }),
      ),

      {
        label: 'qujian',
        shows: ofKind((kind) => isTextRange(kind) || kind === STYLE_TYPE.DATE_RANGE),
        field: selectField('rangeType', () => [
          { name: t('baohanliangduan'), value: 1 },
          { name: t('bubaohanliangduan'), value: 2 },
          { name: t('bubaohanqishi'), value: 3 },
          { name: t('bubaohanjiezhi'), value: 4 },
        ]),
      },
      { label: 'qishizhi', shows: ofKind(isTextRange), field: textField('startValue') },
      { label: 'jiezhizhi', shows: ofKind(isTextRange), field: textField('endValue') },

      {
        label: 'tiaojian',
        shows: (param) => isColumn(param) && isKind(STYLE_TYPE.INPUT)(param),
        field: selectField('conditionType', (param) => {
          // An empty or unreadable type gives 0 or NaN, both falsy, and is treated as text.
          const type = (typeOf(param) || FieldType.text) as FieldType;
          // For text the operator of equality is shown under another name, though its value stays
          // the same.
          const name = (key: string) => t(key === 'dengyu' && type === FieldType.text ? 'pipei' : (key as TextKey));
          // Operators that work without an operand are left out, since this condition is applied
          // to what is typed into the input.
          return operatorsOf(type, name).filter(({ value }) => needsOperand(type, value));
        }),
      },
      {
        label: 'huluedaxiaoxie',
        shows: (param) => isColumn(param) && isText(param),
        field: radioField('ignoreCase', yesOrNo),
      },
      {
        label: 'yinhao',
        shows: (param) => !isColumn(param) && takesSeveral(kindOf(param)),
        field: radioField('quoteType', () => [
          { name: t('wu'), value: 0 },
          { name: t('danyinhao'), value: 1 },
          { name: t('shuangyinhao'), value: 2 },
        ]),
      },
      { label: 'bitian', shows: always, field: radioField('required', yesOrNo) },
      { label: 'piliangdaochudayin', shows: always, field: radioField('batchExportPrint', yesOrNo) },
      { label: 'morenfanganxianshi', shows: always, field: radioField('defaultScheme', yesOrNo) },
    ];
  }
}

/**
 * Declared after the class that uses it, which works because it is called only once a dialog is
 * being built or updated, when the module has long been evaluated.
 */
const patterns = () => DATE_PATTERNS.map((pattern) => ({ name: pattern, value: pattern }));

/** A text that a text field begins with. */
const defaultText: Field = (place, draft) => {
  // Wraps an ordinary text field in a draft that widens its changes. The parameter is passed on by
  // a getter, since a plain copy would freeze the field at the state it was built with.
  const field = textField('customDefaultValue');
  return field(place, {
    get param() {
      return draft.param;
    },
    own: draft.own,
    // Keeps the two members in step: typing 'a' stores it with a defaultValue of 3, and emptying
    // the field sets defaultValue back to an empty text.
    change: ({ customDefaultValue }) =>
      draft.change({ customDefaultValue, defaultValue: customDefaultValue ? FIXED : '' }),
  });
};

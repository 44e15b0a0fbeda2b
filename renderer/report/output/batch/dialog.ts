/*
 * Asks for the sheets and parameter values of a batch and, for an export, how its file is laid
 * out, then hands all of it to runBatch. The constructor builds the whole form at once, and each
 * input writes its choice into a field of the class or leaves a function that reads it. Choosing
 * other sheets or another layout draws the export settings anew from those fields, so what was
 * typed before is still there. save checks the answers and starts the run; closing the dialog
 * destroys it with its widgets, so an instance serves for one opening.
 */
import './dialog.css';
import '../../grid/texts';
import type { QueryParam } from '../../../contracts/query';
import { LMSelect } from '../../../query';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { LmRadioGroup } from '../../../widgets/choice/LmRadioGroup';
import { LmInput } from '../../../widgets/input/LmInput';
import { LmCollapse } from '../../../widgets/layout/LmCollapse';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { LmModal } from '../../../widgets/modal/LmModal';
import { LmSelect } from '../../../widgets/report/LmSelect';
import type { Spreadsheet } from '../../grid/workbook/Spreadsheet';
import { shownSheets } from '../keepSheets';
import { type BatchModel, EXPORT_BATCH } from '../toolbar/buttons';
import { type BatchRun, type JoinSettings, runBatch } from './run';
import { type BatchChoice, parameterSets, SHEET_TOKEN } from './sets';

interface BatchOptions {
  model: BatchModel;
  /** Those that take several values each. */
  params: readonly QueryParam[];
  file?: BatchRun['file'];
}

interface Widget {
  destroy(): void;
}

const LAST_CHOICE = 4;
/**
 * A missing style type becomes NaN, which fails both comparisons, so such a parameter gets a text
 * field.
 */
const isChoice = ({ styleType }: QueryParam) => Number(styleType) >= 1 && Number(styleType) <= LAST_CHOICE;

const t = displayText;
const options = <Value>(entries: readonly [Value, string][]) =>
  entries.map(([value, label]) => ({ value, label: t(label) }));

/** Runs a report for many values of its query at once, and puts all that comes on paper or into one file. */
export class BatchDialog {
  /**
   * Whatever is created for the form must be added here, since destroy knows of no other widgets.
   */
  private readonly widgets: Widget[] = [];
  private readonly modal: LmModal;
  /**
   * Held in an object because the radio groups write their choice into `value` of the target they
   * are given.
   */
  private readonly fileType = { value: 'excel' as NonNullable<BatchRun['fileType']> };
  private readonly isJoined = { value: false };
  /**
   * The values are read through these functions on saving, so nothing has to follow the inputs
   * while they change.
   */
  private readonly inputs = new Map<QueryParam, () => unknown[]>();
  private sheets: string[];
  private sheetNames: string;
  /**
   * By the name of the sheet. Entries outlast a redraw, so a sheet that is taken out and chosen
   * again has its old settings.
   */
  private readonly joins = new Map<string, JoinSettings>();
  /** Shows the settings of the file anew, which depend on the chosen sheets. */
  private drawExport = (): void => undefined;

  constructor(
    private readonly workbook: Spreadsheet,
    private readonly options: BatchOptions,
  ) {
    const names = shownSheets(workbook.datas).map(({ name }) => name);
    // This and the sheet names have to be set before `content` is called, as the export settings
    // are drawn from them there.
    this.sheets = names;
    const values = options.params.map(({ name }) => `$(${name})`).join('-');
    // With several sheets and the parameters Region and Year this gives the sheet token, then
    // -$(Region)-$(Year). A single sheet needs no token to tell its results apart.
    this.sheetNames = names.length > 1 ? `$(${SHEET_TOKEN})-${values}` : values;
    this.modal = new LmModal({
      title: t(options.model === EXPORT_BATCH ? '批量导出' : '批量打印'),
      width: 600,
      centered: true,
      className: 'lm-batch-dialog-modal',
      bodyStyle: { padding: '24px 0', maxHeight: '80vh', overflow: 'auto' },
      content: this.content(names),
      onOk: () => this.save(),
      afterClose: () => this.destroy(),
    });
  }

  open(): void {
    this.modal.open();
  }

  private content(names: readonly string[]): HTMLElement {
    const { model, params } = this.options;
    const box = h('div').el;
    const isExport = model === EXPORT_BATCH;
    const exported = h('div');
    if (isExport) {
      this.radio(
        box,
        '文件类型：',
        this.fileType,
        options([
          ['excel', 'Excel'],
          ['csv', 'CSV'],
        ] as const),
      );
    }
    const sections = [
      ...(names.length > 1 ? [{ key: 'sheets', label: t('页签选择'), children: this.sheetSection(names) }] : []),
      { key: 'params', label: t('参数设置'), children: this.paramSection(params) },
      ...(isExport ? [{ key: 'export', label: t('导出为'), children: exported.el }] : []),
    ];
    // The section above already holds this element, so filling it now is early enough.
    if (isExport) this.exportSection(exported.el);
    const collapse = new LmCollapse(box, {
      items: sections,
      bordered: false,
      ghost: true,
      activeKey: sections.map(({ key }) => key),
    });
    this.widgets.push(collapse);
    return box;
  }

  private field(container: HTMLElement, label: string): HTMLElement {
    const text = t(label);
    // The title repeats the label, so that it can be read in full even where the row cuts it
    // short.
    const row = h('div', 'lm-batch-field').child(h('span', 'lm-batch-field_label').attr('title', text).innerText(text));
    container.append(row.el);
    return row.el;
  }

  private radio<Value extends string | boolean>(
    container: HTMLElement,
    label: string,
    target: { value: Value },
    choices: readonly { value: Value; label: string }[],
    changed: () => void = () => undefined,
  ): void {
    const group = new LmRadioGroup<Value>(this.field(container, label), {
      options: [...choices],
      value: target.value,
      onChange: (value) => {
        // Stored before `changed` is called, because the callbacks read the new value from the
        // target.
        target.value = value;
        changed();
      },
    });
    this.widgets.push(group);
  }

  private sheetSection(names: readonly string[]): HTMLElement {
    const box = h('div').el;
    const select = new LmSelect<string, 'multiple'>(this.field(box, '页签：'), {
      mode: 'multiple',
      options: names.map((name) => ({ value: name, label: name })),
      value: [...names],
      maxTagCount: 1,
      style: { width: 240 },
      onChange: (chosen) => {
        // Filtering the names, rather than taking `chosen`, keeps the order of the workbook
        // whatever the order of the clicks.
        this.sheets = names.filter((name) => chosen.includes(name));
        this.drawExport();
      },
    });
    this.widgets.push(select);
    return box;
  }

  private paramSection(params: readonly QueryParam[]): HTMLElement {
    const box = h('div').el;
    const current = this.workbook.getRuntimeParamsSync();
    for (const param of params) {
      const field = this.field(box, `${param.name}：`);
      // Ids may be numbers on one side and text on the other, so they are compared as text.
      const value = current.find(({ id }) => String(id) === String(param.id))?.value;
      // The form starts from the current query: a single value becomes a list of one, and a
      // missing or empty one leaves the list empty.
      const values = (Array.isArray(value) ? value : [value]).filter((entry) => entry !== undefined && entry !== '');
      if (isChoice(param)) {
        const offered = this.workbook.query.getCurrentParamOptions(param.id);
        const select = new LMSelect(field, { options: offered, inputWrapperCss: { width: '240px' } });
        select.setValue(values);
        this.widgets.push(select);
        this.inputs.set(param, () => select.getValue());
      } else {
        const holder = h('div', 'lm-batch-field_wide').el;
        field.append(holder);
        const input = new LmInput(holder, { value: values.join(','), placeholder: t('多个值用逗号分隔') });
        this.widgets.push(input);
        // Western and Chinese commas both separate: "a, b，" gives a and b, as blanks are trimmed
        // and empty parts dropped. A value that itself contains a comma cannot be entered here.
        this.inputs.set(param, () =>
          (input.getValue() ?? '')
            .split(/[,，]/)
            .map((entry) => entry.trim())
            .filter(Boolean),
        );
      }
    }
    return box;
  }

  private exportSection(box: HTMLElement): void {
    const details = h('div').el;
    // Throws away the fields and builds them from the stored settings: one block for each chosen
    // sheet when joining, else the field for the names.
    this.drawExport = () => {
      details.replaceChildren();
      if (this.isJoined.value) for (const name of this.sheets) this.joinFields(details, name);
      else this.nameFields(details);
    };
    const kinds = options([
      [false, '每组条件一个页签'],
      [true, '拼接到一个页签'],
    ] as const);
    this.radio(box, '导出为', this.isJoined, kinds, () => this.drawExport());
    box.append(details);
    this.drawExport();
  }

  /** The names of the sheets, with what may stand in them. */
  private nameFields(box: HTMLElement): void {
    const holder = h('div', 'lm-batch-field_wide').el;
    this.field(box, '页签名称').append(holder);
    const input = new LmInput(holder, {
      value: this.sheetNames,
      onInput: (text) => {
        this.sheetNames = text;
      },
    });
    this.widgets.push(input);
    const tokens = [SHEET_TOKEN, ...this.workbook.query.definitions.map(({ name }) => name)].map((token) =>
      h('button')
        .attr('type', 'button')
        .innerText(t(token))
        .on('click', () => {
          // The token goes to the end of the name, not to the cursor. The button shows a
          // translation, but the token is inserted untranslated.
          this.sheetNames += `$(${token})`;
          input.setValue(this.sheetNames);
        }),
    );
    box.append(h('div', 'lm-batch-tokens').children(...tokens).el);
  }

  private joinFields(box: HTMLElement, name: string): void {
    const settings = this.joins.get(name) ?? { by: 'row' };
    // Stored at once, so that a sheet whose fields nobody touches still reaches the run, joined by
    // rows.
    this.joins.set(name, settings);
    const part = h('div', 'lm-batch-join').el;
    box.append(part);
    this.field(part, '页签：').append(name);
    const target = { value: settings.by };
    const start = (label: string, hint: string, key: 'startRow' | 'startColumn') => {
      const row = this.field(part, label);
      const input = new LmInput(row, {
        value: settings[key],
        placeholder: t(hint),
        style: { width: 300 },
        onInput: (text) => {
          // Changes the stored object itself, which is how the text survives a redraw.
          settings[key] = text;
        },
      });
      this.widgets.push(input);
      return row;
    };
    // Uses `row` and `column`, which are declared further down, so it must not run before both
    // exist. The hidden field keeps its text.
    const show = () => {
      settings.by = target.value;
      row.hidden = settings.by !== 'row';
      column.hidden = settings.by !== 'col';
    };
    this.radio(
      part,
      '拼接方式：',
      target,
      options([
        ['row', '行'],
        ['col', '列'],
      ] as const),
      () => show(),
    );
    const row = start('起始行：', '请输入起始行：例如 1', 'startRow');
    const column = start('起始列：', '请输入起始列：例如 A', 'startColumn');
    show();
  }

  /** False keeps the dialog open. */
  private save(): boolean {
    const { workbook } = this;
    const choices = [...this.inputs].map(([definition, read]): BatchChoice => ({ definition, values: read() }));
    // Without a value for one parameter there would be no combination to run.
    if (choices.some(({ values }) => values.length === 0)) return this.refuse('请为每个参数选择至少一个值');
    if (this.sheets.length === 0) return this.refuse('请选择页签');
    const sets = parameterSets(choices, workbook.getRuntimeParamsSync(), workbook.query.definitions);
    // Not awaited: the dialog closes at once while the batch goes on.
    void runBatch(workbook, {
      model: this.options.model,
      sets,
      sheets: this.sheets,
      fileType: this.fileType.value,
      file: this.options.file,
      sheetNames: this.sheetNames,
      ...(this.isJoined.value && { joins: this.joins }),
    });
    return true;
  }

  /**
   * The return type is the literal false, so save can warn and stay open in one statement.
   */
  private refuse(reason: string): false {
    LmMessage.warning(t(reason));
    return false;
  }

  private destroy(): void {
    for (const widget of this.widgets) widget.destroy();
    this.modal.destroy();
  }
}

/*
 * Shows the selected cell in one general form and in one further form that suits its element, and
 * writes each edit into the design. A new selection or new datasets lead to show, which keeps the
 * selection and loads the forms from it. An edit goes the other way, through change or a format
 * form to edit, which runs a command on the sheet data. The kept selection links the two: the
 * options of the lists and the target of an edit are both read from it.
 */
import './properties.css';
import type { CellBinding, SheetCell } from '../../../contracts/sheet';
import type { Release } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import { displayText } from '../../../widgets/base/texts';
import { cellExpansons, dataTypeDict, listCellExpansons, valueTypeDict } from '../../grid/designer/choices';
import { checkCellIsGroup, groupLabel } from '../../grid/groups/ranges';
import { expansionToFlags } from '../../template/normalize';
import type { Row, Selected, SettingsForm } from '../contracts';
import {
  aggregatesOf,
  defaultAggregate,
  type Expansion,
  exchangeField,
  expansionOf,
  type Role,
  roleOf,
  rolesIn,
  shownAggregate,
} from '../engine/bindings';
import { setCells, setElement, setExpansion, setFormat, setRole, writeBinding } from '../engine/commands';
import type { Design } from '../engine/Design';
import { elementName } from '../engine/elementName';
import { fieldsOf, fieldTypeIn, findDataset } from '../engine/sources';
import {
  barcodeRows,
  changedFormat,
  dateRows,
  type FormatSettings,
  formatSettings,
  numberRows,
  type PictureSettings,
  pictureRows,
  pictureSettings,
  qrCodeRows,
  textRows,
} from '../formats/rows';
import { listsRecords } from '../groups/listArea';
import { groupTitle } from '../groups/ranges';
import { settingsForm } from '../settings';

interface CellSettings {
  text: string;
  shown: string;
  group: string;
  source?: string;
  field?: string;
  role?: Role;
  expansion: Expansion;
  merge: boolean;
  aggregate?: string;
  element: string;
}

const NAME = 'lm-report-properties';

const fixedText = (value: unknown) => h('output').innerText(String(value ?? ''));

/** The selected cell: its content, its field and how it shows. Every edit is in the sheet at once. */
export class PropertyPanel {
  readonly el = h('div', NAME).el;
  private readonly title = h('h2').el;
  private readonly cell: SettingsForm<CellSettings>;
  /**
   * Keyed by the element names that elementName gives, since show compares the two to pick the
   * form to display.
   */
  private readonly forms: Record<string, { load(selected: Selected): void; el: HTMLElement; destroy(): void }>;
  private readonly releases: Release[];
  private selected: Selected | null = null;

  constructor(private readonly design: Design) {
    this.cell = settingsForm<CellSettings>(this.rows(), (change) => this.change(change));
    const formats = (rows: readonly Row<FormatSettings>[]) => {
      const form = settingsForm<FormatSettings>(rows, (change) => {
        // The command gets the changed settings together with the whole value of the form, as one
        // setting may depend on the others.
        const part = changedFormat(change, form.value());
        this.edit((data, { range }) => setFormat(data, range, part), `format ${Object.keys(change)}`);
      });
      // The members of the form are kept, but load is replaced by one that takes the selection and
      // finds the record in it.
      return {
        ...form,
        // A cell without a style looks up place -1, which gives undefined instead of the format of
        // some other style.
        load: ({ cell }: Selected) =>
          form.load(formatSettings(design.spreadSheet.sheet.data.styles[cell?.styleRef ?? -1]?.format)),
      };
    };
    this.forms = {
      文本: formats(textRows),
      数值: formats(numberRows),
      日期: formats(dateRows),
      图片: this.pictureForm(),
      条形码: this.codeForm(barcodeRows, { barCodeType: 1 }),
      二维码: this.codeForm(qrCodeRows, { codeType: 1 }),
    };
    this.el.append(this.title, this.cell.el, ...Object.values(this.forms).map(({ el }) => el));
    this.releases = [design.on('selection', () => this.show()), design.on('datasets', () => this.show())];
  }

  private rows(): Row<CellSettings>[] {
    const { design } = this;
    const isBound = ({ field }: CellSettings) => Boolean(field);
    // Read anew at each call, because the rows are built in the constructor, before anything is
    // selected.
    const binding = (): CellBinding => this.selected?.cell?.binding ?? {};
    // A dataset with oname Sales and name ds1 is listed as Sales【ds1】, but ds1 is what gets
    // stored.
    const datasets = () =>
      design.report.datasets.map(({ name, oname }) => ({ name: oname ? `${oname}【${name}】` : name, value: name }));
    const fields = () =>
      fieldsOf(findDataset(design.report.datasets, binding().source)).map(({ name }) => ({ name, value: name }));
    // The first two rows carry the same label and exclude each other: editable text for a cell
    // without a field, fixed text for one with a field.
    return [
      { key: 'text', label: '内容', control: { kind: 'text' }, shown: (value) => !isBound(value) },
      { key: 'shown', label: '内容', control: { kind: 'own', create: fixedText }, shown: isBound },
      { key: 'group', label: '分组', control: { kind: 'own', create: fixedText }, shown: ({ group }) => group !== '' },
      { key: 'source', label: '数据集', control: { kind: 'select', options: datasets } },
      { key: 'field', label: '字段', control: { kind: 'select', options: fields } },
      {
        key: 'role',
        label: '数据设置',
        control: { kind: 'select', options: (own) => rolesIn(this.groupType(), own as Role | undefined) },
        shown: isBound,
      },
      {
        key: 'merge',
        label: '合并',
        control: { kind: 'switch' },
        shown: (value) => isBound(value) && value.role !== 'measure',
      },
      {
        key: 'aggregate',
        label: '聚合',
        control: { kind: 'select', options: () => aggregatesOf(binding()) },
        // Where the cell lists its records one by one nothing is summed up, so there is no
        // aggregate to choose.
        shown: (value) => isBound(value) && value.role === 'measure' && !this.listsRecords(value.expansion),
      },
      {
        key: 'expansion',
        label: '扩展方向',
        control: {
          kind: 'select',
          options: () => (binding().role === 'detail' ? listCellExpansons : cellExpansons),
        },
      },
      {
        key: 'element',
        label: '元素',
        control: {
          kind: 'select',
          options: () =>
            [...Object.keys(dataTypeDict), ...Object.keys(valueTypeDict)].map((name) => ({ name, value: name })),
        },
      },
    ];
  }

  private groupType(): number | undefined {
    // Without a selection both places are -1, which is no cell of the sheet.
    const { sri = -1, sci = -1 } = this.selected?.range ?? {};
    return this.design.groupTypeAt(sri, sci);
  }

  private show(): void {
    const selected = this.design.selected();
    // Kept even if the panel is not drawn below, so that edits and options never work on an
    // earlier selection.
    this.selected = selected;
    // Has to come before the visibility check: a panel still hidden from having no selection would
    // otherwise count as invisible and never be filled again.
    this.el.hidden = !selected;
    // Behind another tab nobody sees it; it is shown anew when it comes to the front.
    if (!selected || !this.el.checkVisibility()) return;
    const { cell, title, range } = selected;
    const { binding } = cell ?? {};
    const group = checkCellIsGroup(this.design.spreadSheet.sheet.data.dataGroupConfig, range.sri, range.sci);
    const area = group?.group.manger[0];
    const element = elementName(cell);
    this.title.textContent = `${displayText('单元格')} ${title}`;
    // Merge goes through Number first, because a stored '0' would be true as a plain text. An
    // aggregate that is empty falls back to the default one, and a cell without a binding has
    // none.
    this.cell.load({
      text: String(cell?.text ?? ''),
      shown: binding?.field ? this.design.fieldLabel(binding.source ?? '', binding.field) : '',
      group: this.groupText(cell, group && area && `${groupTitle(group.name)} ${groupLabel(area)}`),
      source: binding?.source,
      field: binding?.field,
      role: binding?.field ? roleOf(binding) : undefined,
      expansion: expansionOf(cell),
      merge: Boolean(Number(binding?.merge ?? 0)),
      aggregate: binding ? shownAggregate(binding) || defaultAggregate(binding) : undefined,
      element,
    });
    for (const [name, form] of Object.entries(this.forms)) {
      // At most one of these forms is seen; an element that has no form of its own hides them all.
      form.el.hidden = name !== element;
      if (name === element) form.load(selected);
    }
  }

  /** Without a group every row is listed, though the cell may be meant to sum up. A cross table needs none. */
  private groupText(cell: SheetCell | null | undefined, group: string | undefined): string {
    // A known group is returned as it is. A cell without a field, or one with the role detail,
    // gets an empty text, which hides the row.
    if (group || !cell?.binding?.field || roleOf(cell.binding) === 'detail') return group ?? '';
    return this.listsRecords(expansionOf(cell)) ? displayText('无，逐行列出。在“分组”中添加选区后才会汇总') : '';
  }

  private listsRecords(expansion: Expansion): boolean {
    const { sri = -1, sci = -1 } = this.selected?.range ?? {};
    return listsRecords(this.design.spreadSheet.sheet.data, sri, sci, expansion);
  }

  private edit(
    change: (data: Parameters<Parameters<Design['edit']>[0]>[0], selected: Selected) => void,
    field?: string,
  ) {
    const { selected } = this;
    // Does nothing without a selection. The selection is handed to the change, so commands on a
    // whole range need not read it again.
    if (selected) this.design.edit((data) => change(data, selected), field);
  }

  private change(change: Partial<CellSettings>): void {
    // One branch runs for each edit, the first that fits. Text and merge are compared with
    // undefined because an empty text and false are real edits. Source and field are looked up by
    // key, since clearing them gives undefined as the value.
    const { text, source, field, role, expansion, merge, aggregate, element } = change;
    const { sri: ri = 0, sci: ci = 0 } = this.selected?.range ?? {};
    // A range of just the first selected cell: a selection from row 2, column 1 gives rows 2 to 2
    // and columns 1 to 1. Role and expansion apply to this cell, while the element applies to the
    // whole selection.
    const own = { sri: ri, sci: ci, eri: ri, eci: ci };
    const rebind = (part: Partial<CellBinding>) =>
      this.edit((data) => {
        const cell = data.rows.getCellOrNew(ri, ci);
        // Merge and aggregate mean something only with a field, so a cell without one keeps its
        // binding as it is.
        if (cell.binding?.field) cell.binding = { ...cell.binding, ...part };
      });
    if (text !== undefined) this.edit((data) => data.writeText(ri, ci, text), 'text');
    else if ('source' in change) this.chooseSource(ri, ci, source);
    else if ('field' in change) this.chooseField(ri, ci, this.selected?.cell?.binding?.source, field);
    else if (role) this.edit((data) => setRole(data, own, role));
    else if (expansion) this.edit((data) => setExpansion(data, own, expansion));
    else if (merge !== undefined) rebind({ merge });
    else if (aggregate) rebind({ aggregate });
    else if (element) this.edit((data, { range }) => setElement(data, range, element));
  }

  /** The cell goes on with the field of the same name, or waits for one and then does what it did before. */
  private chooseSource(ri: number, ci: number, source: string | undefined): void {
    // Field and value are left out of known; what remains, such as the role or the aggregate, is
    // carried over to the new source.
    const { field, value: _, ...known } = this.selected?.cell?.binding ?? {};
    const fields = fieldsOf(findDataset(this.design.report.datasets, source));
    // A cell that had no field matches no name and takes the second way. There the binding has a
    // source but no field, so the panel offers the text row again.
    if (fields.some(({ name }) => name === field)) this.chooseField(ri, ci, source, field);
    else this.edit((data) => writeBinding(data, ri, ci, { binding: { ...known, source } }));
  }

  private chooseField(ri: number, ci: number, source: string | undefined, field: string | undefined): void {
    // Clearing the field writes nothing; the cell keeps the field that it had.
    if (!source || !field) return;
    const fieldType = fieldTypeIn(this.design.report.datasets, source, field);
    const groupType = this.groupType();
    this.edit((data) => {
      // The cell is read inside the edit, so the exchange starts from its present binding. Binding
      // and expansion are written together, as both follow from the new field.
      const { binding, expansion } = exchangeField({ source, field, fieldType }, data.getCell(ri, ci), groupType);
      writeBinding(data, ri, ci, { binding, ...expansionToFlags(expansion) });
    });
  }

  private pictureForm() {
    const form = settingsForm<PictureSettings>(pictureRows, (change) =>
      this.edit((data, { range }) => setCells(data, range, change), `picture ${Object.keys(change)}`),
    );
    return { ...form, load: ({ cell }: Selected) => form.load(pictureSettings(cell)) };
  }

  private codeForm<Code extends Partial<SheetCell>>(rows: readonly Row<Code>[], first: Code) {
    const form = settingsForm<Code>(rows, (change) => this.edit((data, { range }) => setCells(data, range, change)));
    // The first values lie under those of the cell: a cell without a barCodeType shows 1, and one
    // that has its own keeps it. A null cell adds nothing to the spread.
    return { ...form, load: ({ cell }: Selected) => form.load({ ...first, ...(cell as Code | null) }) };
  }

  destroy(): void {
    // The listeners go first, so that no event can load a form that has been destroyed.
    for (const release of this.releases) release();
    for (const form of [this.cell, ...Object.values(this.forms)]) form.destroy();
    this.el.remove();
  }
}

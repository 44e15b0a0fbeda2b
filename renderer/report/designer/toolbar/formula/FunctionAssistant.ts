/*
 * Shows a panel with a tab for each supported function and controls for the arguments of one call.
 * A formula is parsed into a model, the controls are drawn from the model and its schema, and each
 * change makes a new model that `write` turns into text for `onChange`. Typed arguments leave the
 * controls standing, while a change to the shape of the form draws it anew through `replace`. A
 * formula that the parser rejects leaves no model, and a note takes the place of the controls. The
 * text last read or built is kept, which lets the panel tell its own changes from those made
 * elsewhere.
 */
import { h } from '../../../../widgets/base/h';
import { displayText } from '../../../../widgets/base/texts';
import { labelPlace } from '../../../../widgets/base/ValueWidget';
import { LmInput } from '../../../../widgets/input/LmInput';
import { LmSelect } from '../../../../widgets/select/LmSelect';
import type { DatasetMetadataProvider } from '../../../formula/edit/datasets';
import { Pointing } from '../../../formula/edit/pointing';
import {
  type AssistantModel,
  type AssistantParameter,
  addFunctionAssistantGroup,
  buildFunctionAssistantFormula,
  createFunctionAssistantModel,
  FUNCTION_ASSISTANT_SCHEMAS,
  parseFunctionAssistantFormula,
  quoteFormulaString,
  removeFunctionAssistantGroup,
  SUPPORTED_FUNCTIONS,
  unquoteFormulaString,
} from './assistantModel';

const NAME = 'lm-report-function-assistant';

/**
 * `onChange` gets the whole formula, not just the argument that changed.
 */
interface Options {
  metadataProvider: DatasetMetadataProvider;
  onChange(formula: string): void;
  onClose(): void;
}

/** Its own name, with that in the report behind it. */
const formatDatasetLabel = ({ name, displayName }: { name: string; displayName: string }) =>
  displayName && displayName !== name ? `${displayName} (${name})` : name;

/** Edits a formula that is a single call with a form. */
export class FunctionAssistant {
  readonly el = h('div', NAME)
    .attr({ role: 'dialog', 'aria-label': displayText('函数助手') })
    .hide().el;
  /**
   * Undefined while the formula isn't a single supported call; nothing is written then.
   */
  private model: AssistantModel | undefined;
  /**
   * The formula last read or built, so a text equal to it needs no new reading.
   */
  private originalText = '';
  /** Chosen while the form can't show the formula. */
  private pendingFunction = '';
  /**
   * The widgets now on show, kept so that `release` can destroy them.
   */
  private controls: { destroy(): void }[] = [];
  private readonly pointing = new Pointing();

  constructor(private readonly options: Options) {
    h(this.el).on('keydown.stop', (event) => {
      // Escape closes the panel alone; the edit in the bar goes on with its draft.
      if (event.key !== 'Escape') return;
      event.preventDefault();
      this.close();
    });
    // These handlers only stop the event, so that keys and clicks in the form aren't taken for
    // those of its surroundings.
    for (const type of ['keyup', 'keypress', 'click', 'mousedown']) h(this.el).on(`${type}.stop`, () => undefined);
  }

  isVisible(): boolean {
    return this.el.style.display !== 'none';
  }

  /** Changes nothing yet, also where the formula is still empty. */
  open(formula: string): void {
    this.read(formula);
    // Set past `write`, so `onChange` isn't called before something is chosen or typed.
    if (!formula.trim()) this.model = createFunctionAssistantModel('SUMIFS');
    this.el.style.display = '';
    this.render();
  }

  close(): void {
    // The bar calls this whenever it shows an idle state, and `onClose` should run once for each
    // opening.
    if (!this.isVisible()) return;
    this.release();
    this.el.style.display = 'none';
    this.options.onClose();
  }

  /** Another formula, while the panel shows. */
  setFormula(formula: string): void {
    // The bar sends each draft here, also the one the panel has just built. Without the comparison
    // each keystroke in an argument would draw the form anew and take the focus from its input.
    if (!this.isVisible() || formula === this.originalText) return;
    this.read(formula);
    this.render();
  }

  /** Writes an address into the argument that is being typed; false when none is. */
  takeReference(address: string): boolean {
    const field = this.el.querySelector<HTMLInputElement>('input:focus');
    // Datasets and fields are chosen from lists.
    if (!field || field.role === 'combobox') return false;
    const { value, selectionStart, selectionEnd } = field;
    // Pointing works on formulas, and an argument has no = of its own. One is put before it, and
    // positions move by one: caret 3 in "A1+" is 4 in "=A1+", and a result "=A1+B2" with caret 6
    // comes back as "A1+B2" with 5.
    const selection = { start: (selectionStart ?? value.length) + 1, end: (selectionEnd ?? value.length) + 1 };
    const pointed = this.pointing.take(`=${value}`, selection, address);
    if (!pointed) return false;
    field.value = pointed.text.slice(1);
    field.setSelectionRange(pointed.selection.start - 1, pointed.selection.end - 1);
    // A value set by code fires no event, so one is sent for the widget to report the new text.
    field.dispatchEvent(new Event('input', { bubbles: true }));
    return true;
  }

  /** Other datasets to choose from. */
  refresh(): void {
    if (this.isVisible()) this.render();
  }

  private read(formula: string): void {
    this.originalText = formula;
    this.pendingFunction = '';
    this.model = parseFunctionAssistantFormula(formula);
  }

  private selectFunction(name: string): void {
    // A text that can't be parsed isn't replaced at once, as that would lose the author's work:
    // with =SUM(A1)+1 a tab only brings up the replace button. The tab of the function in use
    // keeps its arguments. Any other starts empty, so COUNTIFS after a SUMIFS call writes
    // =COUNTIFS(,).
    const parsed = parseFunctionAssistantFormula(this.originalText);
    if (!parsed && this.originalText.trim()) {
      this.pendingFunction = name;
      this.render();
      return;
    }
    this.replace(parsed?.name === name ? parsed : createFunctionAssistantModel(name));
  }

  /**
   * For changes that need other controls. Typed arguments go through `write` alone.
   */
  private replace(model: AssistantModel | undefined): void {
    this.pendingFunction = '';
    this.write(model);
    this.render();
  }

  private write(model: AssistantModel | undefined): void {
    this.model = model;
    if (!model) return;
    // Has to be set before `onChange`, since the bar passes the same text back to `setFormula`
    // during that call.
    this.originalText = buildFunctionAssistantFormula(model);
    this.options.onChange(this.originalText);
  }

  private updateFixedArgument(index: number, value: string): void {
    const { model } = this;
    if (!model) return;
    const { type } = FUNCTION_ASSISTANT_SCHEMAS[model.name]!.fixedParameters[index]!;
    // Datasets and fields come from lists as bare names and are stored with quotes. Others stay as
    // typed, so the reference A1 doesn't become a text.
    const written = type === 'dataset' || type === 'field' ? quoteFormulaString(value) : value;
    // `with` copies the array and leaves the old model as it was. Position 1, emptied below, is
    // the field in GETFIELD, the one schema with a dataset.
    const fixedArgs = model.fixedArgs.with(index, written);
    // Another dataset has other fields.
    this.write({ ...model, fixedArgs: type === 'dataset' ? fixedArgs.with(1, '') : fixedArgs });
    // The choice of fields depends on the dataset, so the form is drawn again in this case alone.
    if (type === 'dataset') this.render();
  }

  private updateGroupArgument(group: number, index: number, value: string): void {
    const { model } = this;
    // Stored as typed: a condition such as ">0" needs its own quotes, as the example in its input
    // shows.
    if (model) this.write({ ...model, groups: model.groups.with(group, model.groups[group]!.with(index, value)) });
  }

  // ---- what is shown

  private render(): void {
    // The old widgets are destroyed first, since replaceChildren would merely take their elements
    // away.
    this.release();
    const close = this.button(`${NAME}-icon-button`, '×', () => this.close());
    close.attr({ title: displayText('关闭'), 'aria-label': displayText('关闭函数助手') });
    const tabs = SUPPORTED_FUNCTIONS.map((name) => {
      const isActive = this.model?.name === name;
      const tab = this.button(`${NAME}-tab${isActive ? ' active' : ''}`, name, () => this.selectFunction(name));
      return tab.attr('aria-pressed', String(isActive));
    });
    const header = h('div', `${NAME}-header`).children(h('strong').innerText(displayText('函数助手')), close);
    this.el.replaceChildren(header.el, h('div', `${NAME}-tabs`).children(...tabs).el, ...this.renderBody());
  }

  private renderBody(): HTMLElement[] {
    const { model, pendingFunction: name } = this;
    if (!model) {
      const note = h('p', `${NAME}-empty`).innerText(displayText('当前公式包含复合结构，请继续使用文本编辑。'));
      // The button to replace the formula appears only after a tab was chosen.
      if (!name) return [note.el];
      const text = displayText('用 {name} 替换当前公式').replace('{name}', name);
      const replace = () => this.replace(createFunctionAssistantModel(name));
      return [note.el, this.button(`${NAME}-replace`, text, replace).el];
    }
    const { description, fixedParameters, groupParameters } = FUNCTION_ASSISTANT_SCHEMAS[model.name]!;
    const body = h('div', `${NAME}-body`).child(h('p', `${NAME}-description`).innerText(displayText(description)));
    body.children(
      ...fixedParameters.map((parameter, index) => this.renderFixedParameter(parameter, index)),
      ...model.groups.map((group, index) => this.renderGroup(group, index)),
    );
    // GETFIELD has no conditions, so it gets no button to add one.
    if (groupParameters.length > 0) {
      const add = () => this.replace(addFunctionAssistantGroup(model));
      body.child(this.button(`${NAME}-add`, `+ ${displayText('添加条件')}`, add));
    }
    return [body.el];
  }

  private button(className: string, text: string, press: () => void) {
    return h('button', className).attr('type', 'button').innerText(text).on('click', press);
  }

  private row(label: string): { row: HTMLElement; place: HTMLElement } {
    const name = h('span', `${NAME}-label`).innerText(displayText(label)).el;
    const place = h('span', `${NAME}-control`).el;
    labelPlace(place, name);
    return { row: h('div', `${NAME}-field`).children(name, place).el, place };
  }

  private input(place: HTMLElement, value: string, placeholder: string, onInput: (text: string) => void): void {
    this.controls.push(new LmInput(place, { value, placeholder, size: 'middle', style: { width: '100%' }, onInput }));
  }

  private renderFixedParameter({ label, type, optional }: AssistantParameter, index: number): HTMLElement {
    const { row, place } = this.row(label);
    const argument = this.model!.fixedArgs[index] ?? '';
    const look = { showSearch: true, allowClear: true, style: { width: '100%' } };
    if (type === 'dataset') {
      const options = this.options.metadataProvider
        .getDatasets()
        .map((dataset) => ({ value: dataset.name, label: formatDatasetLabel(dataset) }));
      const select = new LmSelect<string>(place, {
        ...look,
        options,
        value: unquoteFormulaString(argument) || undefined,
        placeholder: displayText('选择数据集'),
        // A cleared list gives no value, which is written as an empty argument.
        onChange: (value) => this.updateFixedArgument(index, value ?? ''),
      });
      this.controls.push(select);
    } else if (type === 'field') {
      // An unknown dataset gives an empty list of options, while names already in the formula stay
      // chosen.
      const dataset = this.options.metadataProvider.resolveDataset(
        unquoteFormulaString(this.model!.fixedArgs[0] ?? ''),
      );
      // Several fields are one quoted text with commas: "a, b" is shown as a and b, and the next
      // choice writes it without the space.
      const names = unquoteFormulaString(argument).split(',');
      const select = new LmSelect<string, 'multiple'>(place, {
        ...look,
        mode: 'multiple',
        maxTagCount: 'responsive',
        options: (dataset?.fields ?? []).map(({ name }) => ({ value: name, label: name })),
        value: names.map((name) => name.trim()).filter(Boolean),
        placeholder: displayText('选择字段'),
        onChange: (values) => this.updateFixedArgument(index, values.join(',')),
      });
      this.controls.push(select);
    } else {
      const placeholder = displayText(optional ? '可选' : '输入公式或引用');
      this.input(place, argument, placeholder, (text) => this.updateFixedArgument(index, text));
    }
    return row;
  }

  private renderGroup(group: readonly string[], place: number): HTMLElement {
    const model = this.model!;
    const title = `${displayText('条件')} ${place + 1}`;
    const heading = h('div', `${NAME}-group-heading`).child(h('span').innerText(title));
    // The last condition can't be removed, because the parser rejects a call that should have
    // conditions and has none.
    if (model.groups.length > 1) {
      const remove = () => this.replace(removeFunctionAssistantGroup(model, place));
      const name = displayText('删除条件');
      heading.child(
        this.button(`${NAME}-icon-button`, '×', remove).attr({ title: name, 'aria-label': `${name} ${place + 1}` }),
      );
    }
    const rows = FUNCTION_ASSISTANT_SCHEMAS[model.name]!.groupParameters.map(({ label, type }, index) => {
      const { row, place: control } = this.row(label);
      const example = displayText(type === 'range' ? '如 A1:A10' : '如 ">0"');
      this.input(control, group[index] ?? '', example, (text) => this.updateGroupArgument(place, index, text));
      return row;
    });
    return h('div', `${NAME}-group`).children(heading, ...rows).el;
  }

  private release(): void {
    // splice empties the list as it hands it over, so `destroy` after `close` destroys nothing
    // twice.
    for (const control of this.controls.splice(0)) control.destroy();
  }

  destroy(): void {
    this.release();
    this.el.remove();
  }
}

/*
 * Draws the column of saved queries and turns clicks in it into calls on the QueryPlans object it
 * is given. That object holds the list and the selection; the column keeps no copy and redraws
 * from it whenever onChange fires. Having no selection means that the report's defaults are in
 * use, and saving in place, renaming and deleting are then out of reach.
 */
import type { QueryPlan } from '../../contracts/query';
import type { CleanHtml } from '../../kernel/html/markup';
import { type ElementWrapper, h } from '../../widgets/base/h';
import { DELETE_OUTLINED_SVG, DOWN_OUTLINED_SVG, EDIT_OUTLINED_SVG, icon } from '../../widgets/base/icons';
import { LmButton } from '../../widgets/button/LmButton';
import { LmDropdown } from '../../widgets/dropdown/LmDropdown';
import { LmInput } from '../../widgets/input/LmInput';
import { LmModal } from '../../widgets/modal/LmModal';
import type { QueryPlans } from '../form/plans';
import { type TextKey, t } from '../texts';

const name = 'lmparams-plans';

/** The saved queries beside a form: the report's own defaults, and those of the reader. */
export class PlanColumn {
  readonly el: HTMLElement;
  readonly #defaults: ElementWrapper;
  readonly #list = h('div', `${name}_list`);
  readonly #save: LmDropdown;
  readonly #ofOwn: LmButton[];

  constructor(private readonly plans: QueryPlans) {
    const bar = h('div', `${name}_bar`);
    const save = h('button', 'lm-btn lm-btn-sm lm-btn-color-primary lm-btn-variant-outlined').attr('type', 'button');
    save.children(h('span').innerText(t('baocun')), icon(DOWN_OUTLINED_SVG));
    this.#save = new LmDropdown(bar.el, {
      children: save.el,
      // Overwriting needs a selected plan, and the menu lists that key only while there is one.
      // The other key asks for a name first, starting from an empty field.
      onClick: ({ key }) => (key === 'save' ? plans.save() : askName('lingcunwei', '', (text) => plans.add(text))),
    });
    const button = (text: TextKey, markup: CleanHtml, onClick: () => void, danger = false) => {
      const made = new LmButton(bar.el, { type: 'text', size: 'small', icon: icon(markup), danger, onClick });
      h(made.rootElement).attr({ title: t(text), 'aria-label': t(text) });
      return made;
    };
    // Reads the selection at the click, not when the column is built, so the dialog starts with
    // the current name.
    const rename = () => askName('zhongmingming', plans.selected?.name ?? '', (text) => plans.rename(text));
    this.#ofOwn = [
      button('zhongmingming', EDIT_OUTLINED_SVG, rename),
      button('shanchu', DELETE_OUTLINED_SVG, () => confirmDeletion(() => plans.remove()), true),
    ];
    this.#defaults = this.#item(t('morenfangan'));
    this.el = h('div', name).children(
      bar,
      h('div', `${name}_title`).innerText(t('gonggongfangan')),
      h('div', `${name}_list`).child(this.#defaults),
      h('div', `${name}_title`).innerText(t('wodefangan')),
      this.#list,
    ).el;
    // Set only once the parts that a redraw touches exist. There is one slot for a listener, which
    // destroy empties so that later changes don't draw into a removed column.
    plans.onChange = () => this.#draw();
    this.#draw();
  }

  destroy(): void {
    this.plans.onChange = undefined;
    this.#save.destroy();
    for (const button of this.#ofOwn) button.destroy();
    this.el.remove();
  }

  #draw(): void {
    const { list, selected } = this.plans;
    this.#defaults.active(!selected, 'plan_item_active');
    // The rows are made anew, and the selected one is found by identity: an equal copy of a plan
    // would not be marked.
    this.#list.el.replaceChildren(
      ...list.map((plan) => this.#item(plan.name, plan).active(plan === selected, 'plan_item_active').el),
    );
    const saveAs = { key: 'saveAs', label: t('lingcunwei') };
    this.#save.setItems(selected ? [{ key: 'save', label: t('baocun') }, saveAs] : [saveAs]);
    for (const button of this.#ofOwn) button.setDisabled(!selected);
  }

  /**
   * Without a plan the click selects undefined, which is how the entry for the defaults clears the
   * selection.
   */
  #item(text: string, plan?: QueryPlan): ElementWrapper {
    return h('button', `${name}_item`)
      .attr({ type: 'button', title: text })
      .innerText(text)
      .on('click', () => this.plans.select(plan));
  }
}

function confirmDeletion(remove: () => void): void {
  LmModal.confirm({
    title: t('tishi'),
    content: t('shanchufanganqueren'),
    centered: true,
    okText: t('queding'),
    cancelText: t('quxiao'),
    onOk: remove,
  });
}

/** Asks for the name of a plan. An empty one does nothing. */
function askName(title: TextKey, text: string, done: (text: string) => void): void {
  const row = h('div', `${name}_name`).child(h('span').innerText(t('fanganmingcheng')));
  // Uses input and modal, which are declared further down. That works because it runs only on a
  // key press or a click, after both are set. An empty name closes the dialog too.
  const finish = () => {
    const entered = input.getValue().trim();
    if (entered) done(entered);
    modal.close();
  };
  const onPressEnter = (event: Event) => {
    event.preventDefault(); // the key would go on to the button that gets the focus back
    finish();
  };
  const input = new LmInput(row.el, { value: text, placeholder: t('qingshuru'), onPressEnter });
  input.nativeElement.autocomplete = 'off';
  const modal = new LmModal({
    title: t(title),
    content: row.el,
    width: 400,
    centered: true,
    okText: t('queding2'),
    cancelText: t('quxiao2'),
    open: true,
    onOk: finish,
    afterClose: () => modal.destroy(),
  });
  // Comes after the modal is opened, since an element outside the page can't take the focus.
  // Selecting the text lets typing replace the old name.
  input.focus();
  input.select();
}

/*
 * Puts the style form and the parameter list into two collapsible sections and joins their data
 * into one configuration. setData splits a configuration between the two, and getData puts it
 * together again over the one that was handed in. Edits in either part come out as a single
 * "change" event; those of the list first pass through #follow, which may switch the panel on. The
 * remaining setters hand their arguments on to the list.
 */
import './designer.css';
import type { ParamsConfig } from '../../contracts/query';
import { EventRegistry } from '../../widgets/base/events';
import { type ElementWrapper, h } from '../../widgets/base/h';
import { LmCollapse } from '../../widgets/layout/LmCollapse';
import { paramsJsonConfig } from '../schema';
import { DesignPanelStyles } from './panel';
import { StyleForm } from './styleForm';

/** The editor of a whole query panel: its look above, its parameters below. "change" follows each edit of its author. */
class QueryPanelManager extends EventRegistry<{ change: () => unknown }> {
  readonly rootEl: ElementWrapper = h('div', 'lmparams-manager');
  readonly #params: DesignPanelStyles;
  readonly #style: StyleForm;
  readonly #sections: LmCollapse;
  /** As it was handed in: what a newer client has written beside look and parameters stays. */
  #given: Partial<ParamsConfig> = {};
  /**
   * The state before the latest edit, which lets #follow notice the step from no parameters to
   * some.
   */
  #isEmpty = true;

  constructor(container: Element) {
    super();
    // The order in the schema matters: the first entry describes the look, the second the list of
    // parameters.
    const [look, list] = paramsJsonConfig;
    const place = h('div').el;
    this.#style = new StyleForm(look!.children, () => this.trigger('change'));
    // Type 2 makes the list a part of the form, without title bar and close button. It is hidden
    // when made, hence the call of show() below.
    this.#params = new DesignPanelStyles(place, { type: 2 });
    this.#params.on('change', () => this.#follow());
    this.#params.show();
    this.#sections = new LmCollapse(this.rootEl.el, {
      ghost: true,
      defaultActiveKey: [look!.key, list!.key],
      items: [
        { key: look!.key, label: look!.title, children: this.#style.el },
        { key: list!.key, label: list!.title, children: place },
      ],
    });
    container.append(this.rootEl.el);
  }

  setData(config: Partial<ParamsConfig> | null | undefined): void {
    this.#given = config ?? {};
    this.#style.setData(config?.panelStyles);
    this.#params.setData(config?.paramsManagement?.paramsConfig ?? []);
    // Set after the list has its data. A configuration that arrives with parameters is not empty,
    // so a later edit leaves its isOpen alone.
    this.#isEmpty = !this.#params.getData().length;
  }

  /** Readers see no parameter without the panel, which is off at first. */
  #follow(): void {
    const wasEmpty = this.#isEmpty;
    this.#isEmpty = !this.#params.getData().length;
    // Only the step from none to some opens the panel. Going from 0 to 1 parameters sets isOpen to
    // true; going from 1 to 2 does not, so an author who has switched it off since keeps it off.
    if (wasEmpty && !this.#isEmpty) this.#style.setData({ ...this.#style.getData(), isOpen: true });
    this.trigger('change');
  }

  getData(): ParamsConfig {
    const { paramsManagement } = this.#given;
    // The given fields are spread first, so that look and parameters from the editors win over
    // their older values.
    return {
      ...this.#given,
      panelStyles: this.#style.getData(),
      paramsManagement: { ...paramsManagement, paramsConfig: this.#params.getData() },
    };
  }

  setSheetData(...loader: Parameters<DesignPanelStyles['setSheetData']>): void {
    this.#params.setSheetData(...loader);
  }

  setColumns(...columns: Parameters<DesignPanelStyles['setColumns']>): void {
    this.#params.setColumns(...columns);
  }

  setDatasetParams(...params: Parameters<DesignPanelStyles['setDatasetParams']>): void {
    this.#params.setDatasetParams(...params);
  }

  setSheetList(...sheets: Parameters<DesignPanelStyles['setSheetList']>): void {
    this.#params.setSheetList(...sheets);
  }

  show(): void {
    this.rootEl.show();
  }

  hide(): void {
    this.rootEl.hide();
  }

  destroy(): void {
    this.#params.destroy();
    this.#style.destroy();
    this.#sections.destroy();
    this.rootEl.el.remove();
  }
}

export const lmSearchManage = (container: Element): QueryPanelManager => new QueryPanelManager(container);

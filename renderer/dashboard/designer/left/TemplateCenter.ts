/*
 * Shows the catalogue of ready-made dashboards as cards, narrows it by two selects and a search
 * text, and puts a chosen one on the canvas. The catalogue is read once; later changes go through
 * #change into one filter object, from which #show builds the cards anew. Preview and direct use
 * both read the files of the template first; the preview reaches #apply by its OK button, direct
 * use at once. After these waits #isEnded is checked, so that a panel already destroyed does
 * nothing more.
 */
import './templates.css';
import { h } from '../../../widgets/base/h';
import { icon, SEARCH_OUTLINED_SVG } from '../../../widgets/base/icons';
import { displayText } from '../../../widgets/base/texts';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmInput } from '../../../widgets/input/LmInput';
import { CustomScrollbar } from '../../../widgets/layout/CustomScrollbar';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { LmModal } from '../../../widgets/modal/LmModal';
import { LmSelect } from '../../../widgets/select/LmSelect';
import { LMDashboard } from '../../runtime/LMDashboard';
import type { Designer } from '../engine/Designer';
import { say } from '../texts';
import { applyTemplate, isForType, isWanted, readTemplate, type Template, type TemplateFilter } from './templates';

const PHONE = 2;

/** Ready-made dashboards, with a search by subject and style. */
export class TemplateCenter {
  readonly el = h('div', 'lmchart-templates').el;
  readonly #list = h('div', 'lmchart-templates_list');
  readonly #filters = h('div', 'lmchart-templates_filters');
  readonly #filter: TemplateFilter = { scenario: '', theme: '', text: '' };
  readonly #search: LmInput;
  /**
   * Fields are set up in the order they stand in, so the list must stay above the scrollbar that
   * takes its element.
   */
  readonly #bar = new CustomScrollbar(this.#list.el);
  #selects: LmSelect<string>[] = [];
  #buttons: LmButton[] = [];
  /**
   * The modal opened last, kept so that destroy can take it down with the panel.
   */
  #modal?: LmModal;
  #templates: readonly Template[] = [];
  #isEnded = false;

  constructor(private readonly designer: Designer) {
    const field = h('div', 'lmchart-templates_search');
    this.#search = new LmInput(field.el, {
      placeholder: displayText('搜索'),
      label: displayText('搜索'),
      allowClear: true,
      prefix: icon(SEARCH_OUTLINED_SVG),
      onInput: (text) => this.#change({ text: text.trim() }),
    });
    this.el.append(field.el, this.#filters.el, this.#list.el);
    // Not awaited, so the search works while the catalogue is on its way. It finds nothing yet,
    // but the text stays in the filter and counts when #load shows the cards.
    void this.#load();
  }

  async #load(): Promise<void> {
    const { type } = this.designer.options;
    const all = await this.designer.readTemplates();
    // Going on after destroy would create selects and buttons that nobody destroys any more.
    if (this.#isEnded) return;
    // Unsuitable templates go before the choices are gathered, so no subject or style is offered
    // that only they have.
    this.#templates = all.filter((template) => isForType(template, type));
    this.#choice('scenario', say('场景'));
    this.#choice('theme', say('风格'));
    this.#show();
  }

  #choice(key: 'scenario' | 'theme', label: string): void {
    // A missing or empty value becomes an empty list, which flatMap drops, and the set removes
    // repeats: 经营, nothing and 经营 give the one choice 经营.
    const values = [...new Set(this.#templates.flatMap((template) => template[key] || []))];
    const holder = h('label').child(h('span').innerText(label));
    this.#filters.child(holder);
    const options = [{ value: '', label: displayText('全部') }, ...values.map((value) => ({ value, label: value }))];
    // An undefined value falls back to the empty string, which isWanted takes as no restriction.
    const onChange = (value = '') => this.#change({ [key]: value });
    this.#selects.push(
      new LmSelect<string>(holder.el, { label, size: 'small', variant: 'borderless', value: '', options, onChange }),
    );
  }

  #change(filter: Partial<TemplateFilter>): void {
    // Keys that are not given keep their values, so a new text leaves the chosen subject and style
    // in force.
    Object.assign(this.#filter, filter);
    this.#show();
  }

  #show(): void {
    // splice(0) empties the array as it hands the buttons over, so those of the old cards are not
    // destroyed twice and #card can push the new ones.
    for (const button of this.#buttons.splice(0)) button.destroy();
    const found = this.#templates.filter((template) => isWanted(template, this.#filter));
    const empty = h('div', 'lmchart-l_empty').innerText(say('没有模板')).el;
    this.#list.el.replaceChildren(...(found.length > 0 ? found.map((template) => this.#card(template)) : [empty]));
  }

  #card(template: Template): HTMLElement {
    const { text, folder, type } = template;
    // The folder is encoded to stay one segment of the path: "a/b" becomes "a%2Fb".
    const src = `${this.designer.templatePath}/customTemplates/${encodeURIComponent(folder)}/icon.png`;
    const actions = h('div', 'lmchart-templates_actions');
    const button = (label: string, run: () => Promise<void>, isMain = false) =>
      this.#buttons.push(
        new LmButton(actions.el, {
          size: 'small',
          type: isMain ? 'primary' : 'default',
          children: say(label),
          onClick: () => void run(),
        }),
      );
    button('预览', () => this.#preview(template));
    button('使用', () => this.#use(template), true);
    return h('article', `lmchart-template ${Number(type) === PHONE ? 'app' : 'pc'}`).children(
      h('img').attr({ src, alt: '', loading: 'lazy' }),
      h('h3').innerText(text).attr('title', text),
      actions,
    ).el;
  }

  /** Every time anew: a template may have been mended meanwhile. */
  async #read(template: Template) {
    // A failure ends here as a message and undefined, so callers need only test for a payload.
    try {
      return await readTemplate(this.designer.templatePath, template);
    } catch (error) {
      console.error(error);
      LmMessage.error(say('模板读取失败'));
      return undefined;
    }
  }

  async #preview(template: Template): Promise<void> {
    const payload = await this.#read(template);
    if (!payload || this.#isEnded) return;
    const place = h('div', 'lmchart-template_preview');
    const { type, ...options } = this.designer.options;
    const config = applyTemplate(this.designer.config, payload);
    // Assigned after the modal is open, since the dashboard is drawn into its content; afterClose
    // therefore allows for there being none.
    let dashboard: LMDashboard | undefined;
    const modal = this.#open(
      new LmModal({
        title: template.text,
        width: 'min(1200px, 92vw)',
        content: place.el,
        centered: true,
        okText: say('使用'),
        onOk: () => this.#apply(payload),
        afterClose() {
          dashboard?.destroy();
          modal.destroy();
        },
        open: true,
      }),
    );
    const page = { ...config, reportType: type, previewType: type === PHONE ? 'app' : 'pc', useType: 'isTemplate' };
    dashboard = LMDashboard.create(place.el, page, { options });
    await dashboard.updateData(config.data.dataConfig);
  }

  #open(modal: LmModal): LmModal {
    this.#modal = modal;
    return modal;
  }

  async #use(template: Template): Promise<void> {
    const payload = await this.#read(template);
    if (payload && !this.#isEnded) this.#apply(payload);
  }

  /** What is on the canvas is only replaced when the author says so. */
  #apply(payload: unknown): void {
    // The number of widgets decides: with none the template is applied at once, with one or more
    // the author is asked first.
    if (this.designer.config.charts.length === 0) {
      this.designer.templateUpdateData(payload);
      return;
    }
    this.#open(
      LmModal.confirm({
        title: say('提示'),
        content: say('检测到画布已有内容，使用模板后将会覆盖替换，是否继续？'),
        centered: true,
        onOk: () => void this.designer.templateUpdateData(payload),
      }),
    );
  }

  destroy(): void {
    // Set before the parts are destroyed, so that a read still under way stops at its next check.
    this.#isEnded = true;
    this.#modal?.destroy();
    for (const part of [...this.#selects, ...this.#buttons, this.#search, this.#bar]) part.destroy();
    this.el.remove();
  }
}

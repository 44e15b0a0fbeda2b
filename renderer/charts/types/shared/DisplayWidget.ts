import { type PlainRecord, recordOf } from '../../../kernel/records';
import type { ChartConfig, ClickEvent } from '../../contracts';
import { type ClickData, penetrate } from '../../core/draw/clickDialog';
import { jumpValues } from '../../core/draw/jumpValues';
import { LMChart } from '../../core/LMChart';
import type { WarningSummary } from '../../core/options/warnings/summary';

/** Whether a click event leads to another page. */
export const isJump = ({ eventType }: ClickEvent): boolean => Number(eventType) === 3;

/** A widget of page elements, drawn anew from its settings and the first values of its fields. */
export abstract class DisplayWidget extends LMChart {
  /** The rules that style the values. */
  SET_WARN_obj: WarningSummary['RichtextWarn'] | null = null;

  #isListening = false;
  #numbers: readonly HTMLElement[] = [];

  /** Fills the control element. */
  protected abstract draw(): void;

  /** Shows numbers that lie in `content`, each as small as its box needs it: cut off it would read as another one. */
  protected showNumbers(content: HTMLElement, numbers: Iterable<HTMLElement>): void {
    this.controlEl.el.replaceChildren(content);
    this.#numbers = [...numbers];
    this.resize();
  }

  override resize(): void {
    for (const number of this.#numbers) {
      number.style.zoom = '';
      const room = number.parentElement!.clientWidth;
      const { scrollWidth } = number;
      if (room > 0 && scrollWidth > room) number.style.zoom = String(room / scrollWidth);
    }
  }

  /** Where its author lets a click on the widget lead. */
  protected get jump(): ClickEvent | undefined {
    return this._clickEvents.find(isJump);
  }

  /** Leads on with the values that the widget shows, and what its selector bar says of them. */
  protected answerClick(): void {
    const { dataHandler, jump } = this;
    if (!jump) return;
    this.follow(jump, jumpValues(dataHandler, 0));
  }

  /** Opens the report or the address of a jump, or what the relations of the dashboard say. */
  protected follow(jump: ClickEvent, indexs: ClickData['indexs']): void {
    penetrate({ id: this.id, indexs }, null, jump, () => {}, this);
  }

  /** One section of the settings. */
  protected settingsOf(section: string): PlainRecord {
    const settings = this.chartConfig[section];
    return recordOf(settings);
  }

  /** Settings and values are read where they are drawn. */
  _transOption(_chartConfig: ChartConfig): void {}

  /** What the rules find comes after this. */
  _transData(): void {
    this.SET_WARN_obj = null;
  }

  override SET_WARN({ RichtextWarn }: WarningSummary): void {
    this.SET_WARN_obj = RichtextWarn ?? null;
  }

  render(): void {
    if (!this.chart) return;
    if (!this.#isListening) {
      this.controlEl.on('click', () => this.answerClick()).on('keydown', (event) => this.#press(event));
    }
    this.#isListening = true;
    this.controlEl.css('cursor', this.jump ? 'pointer' : '');
    const isLink = this.useType !== 'isDesigner' && this.answersPresses;
    this.controlEl.attr({ role: isLink ? 'link' : null, tabindex: isLink ? 0 : null });
    this.draw();
    this.closeLoading();
  }

  /** Whether a press on the widget does something. */
  protected get answersPresses(): boolean {
    return this.jump !== undefined;
  }

  /** Enter is a click on what the widget shows. */
  #press(event: KeyboardEvent): void {
    const box = this.controlEl.el;
    if (event.key !== 'Enter' || event.target !== box) return;
    (box.firstElementChild ?? box).dispatchEvent(new MouseEvent('click', { bubbles: true }));
  }
}

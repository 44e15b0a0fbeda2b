import { isRecord, type PlainRecord } from '../../../kernel/records';
import { LMChart } from '../../core/LMChart';
import type { WarningSummary } from '../../core/options/warnings/summary';

/** A widget of page elements, drawn anew from its settings and the first values of its fields. */
export abstract class DisplayWidget extends LMChart {
  /** The rules that style the values. */
  SET_WARN_obj: WarningSummary['RichtextWarn'] | null = null;

  /** Fills the control element. */
  protected abstract draw(): void;

  /** One section of the settings. */
  protected settingsOf(section: string): PlainRecord {
    const settings = this.chartConfig[section];
    return isRecord(settings) ? settings : {};
  }

  /** Settings and values are read where they are drawn. */
  _transOption(): void {}

  /** What the rules find comes after this. */
  _transData(): void {
    this.SET_WARN_obj = null;
  }

  override SET_WARN({ RichtextWarn }: WarningSummary): void {
    this.SET_WARN_obj = RichtextWarn ?? null;
  }

  render(): void {
    if (!this.chart) return;
    this.draw();
    this.closeLoading();
  }
}

import { LMChart } from '../../../../charts/core/LMChart';
import type { WidgetRecord } from '../../../../contracts/widget';
import { recordOf } from '../../../../kernel/records';
import type { Description } from '../../PlainWidget';
import { withCompactTitle } from './title';

/** A widget that the dashboard waits for: it draws at once, and says when it knows its value. */
export abstract class Control extends LMChart {
  isInited = false;

  /** Completes a definition with what all controls have in common. */
  protected describe(definition: Description): void {
    const takesData = definition.indexCount !== undefined || definition.columnCount !== undefined;
    Object.assign(this.definitions, {
      width: '200px',
      height: '56px',
      isFilterChart: true,
      synchronization: true,
      showDataSheet: takesData,
      showDataConfig: takesData,
      // Only authors see sample options.
      noDataRender: !takesData || this.useType !== 'isDesigner',
      useXSelector: false,
      designerScale: 2,
      ...definition,
    });
  }

  static override _normalizeV2(record: WidgetRecord): WidgetRecord {
    return withCompactTitle(LMChart._normalizeV2(record));
  }

  protected get titleText(): string {
    const { titleContent } = recordOf(this.chartConfig.chartTitle);
    return String(titleContent || this.container.title?.text || '');
  }

  /** The value that the page's address has for a name. */
  protected addressText(name: string): string | undefined {
    return name && Object.hasOwn(this.urlParams, name) ? this.urlParams[name] : undefined;
  }

  /** A value from the page's address doesn't survive a reset. */
  protected forgetAddress(): void {
    this.urlParams = {};
  }

  _transOption(): void {}

  _transData(): void {}

  override init(): void {
    this.runtimeInit();
    if (this.dimensions.length + this.measures.length > 0) this.redraw();
    else this.#settle();
  }

  /** The dashboard calls it without a record for new rows, and also when there are none. */
  override async update(record: WidgetRecord | null, data?: unknown): Promise<void> {
    await super.update(record, data);
    if (!record && !this._destroyed) this.#settle();
  }

  #settle(): void {
    if (this.isInited) return;
    this.isInited = true;
    this.settled();
    this.trigger('filterInited', this);
  }

  /** The first data are there, or it is known that there are none. */
  protected settled(): void {}
}

import './buttons.css';
import { LMChart } from '../../../../charts/core/LMChart';
import type { ElementWrapper } from '../../../../widgets/base/h';
import type { Description } from '../base/Control';

/** What the buttons beside the controls have in common: neither value nor data. */
export abstract class ControlButton extends LMChart {
  #drawn?: ElementWrapper;

  /** The drawing; nothing where the record doesn't say how it looks. */
  protected abstract draw(): ElementWrapper | undefined;

  protected describe(definition: Description): void {
    Object.assign(this.definitions, {
      designerScale: 2,
      showDataSheet: false,
      showDataConfig: false,
      noDataRender: true,
      useXSelector: false,
      useDynamicTag: false,
      synchronization: true,
      ...definition,
    });
  }

  _transOption(): void {}

  _transData(): void {}

  /** The button is its own frame. */
  override updateGeneral(): void {
    super.updateGeneral();
    if (this.themeRuntime) {
      this.rootEl.css({ background: 'transparent', borderWidth: '0', boxShadow: 'none', padding: '0' });
    }
  }

  override init(): void {
    this.runtimeInit();
  }

  render(): void {
    this.#drawn?.el.remove();
    this.#drawn = this.draw();
    if (this.#drawn) this.controlEl.child(this.#drawn);
    this.closeLoading();
  }
}

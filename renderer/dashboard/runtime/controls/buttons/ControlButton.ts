import './buttons.css';
import type { ElementWrapper } from '../../../../widgets/base/h';
import { type Description, PlainWidget } from '../../PlainWidget';

/** What the buttons beside the controls have in common: neither value nor data. */
export abstract class ControlButton extends PlainWidget {
  #drawn?: ElementWrapper;

  /** The drawing; nothing where the record doesn't say how it looks. */
  protected abstract draw(): ElementWrapper | undefined;

  protected override describe(definition: Description): void {
    super.describe({ useEventTag: true, synchronization: true, ...definition });
  }

  /** The button is its own frame. */
  override updateGeneral(): void {
    super.updateGeneral();
    if (this.themeRuntime) {
      this.rootEl.css({ background: 'transparent', borderWidth: '0', boxShadow: 'none', padding: '0' });
    }
  }

  render(): void {
    this.#drawn?.el.remove();
    this.#drawn = this.draw();
    if (this.#drawn) this.controlEl.child(this.#drawn);
    this.closeLoading();
  }
}

import { h } from '../../../widgets/base/h';
import { loadingOutlined } from '../../../widgets/base/icons';
import { cssPrefix } from '../base/cssPrefix';

/** Lies over a widget while its data are on their way. */
export class LoadingCover {
  readonly el = h('div', `${cssPrefix}-chart_loading`).child(loadingOutlined()).hide();

  open(): void {
    this.el.show();
  }

  close(): void {
    this.el.hide();
  }
}

/*
 * Shows a page of the web in the dashboard, either in a frame or behind a button that opens it. On
 * each draw the stored settings are laid over the defaults, the address is made whole, and the
 * result is compared with what already stands there. Only a difference builds a new element, which
 * then replaces the old content.
 */
import './webPage.css';
import { openAddress } from '../../../platform/openAddress';
import { h } from '../../../widgets/base/h';
import { chartshow } from '../../core/base/chartshow';
import { cssPrefix } from '../../core/base/cssPrefix';
import { getters } from '../../core/server/registry';
import { DisplayWidget } from '../shared/DisplayWidget';
import { DEFAULT_WEB_CONFIG, getWebUrl, sandboxOf } from './address';
import { webPageSchema } from './schema';

/** A page of the web inside the dashboard. */
export class WebPage extends DisplayWidget {
  /** What is shown: a page that is drawn again would lose all that was done in it. */
  #shown = '';

  definition(): void {
    Object.assign(this.definitions, {
      showDataSheet: false,
      showDataConfig: false,
      noDataRender: true,
      useDynamicTag: false,
      useEventTag: false,
      synchronization: true,
      defaultOption: { web: DEFAULT_WEB_CONFIG },
      jsonConfig: webPageSchema,
    });
  }

  protected draw(): void {
    const { url, openMode, scrolling, sandboxMode } = { ...DEFAULT_WEB_CONFIG, ...this.settingsOf('web') };
    const address = getWebUrl(url);
    // The language belongs to the comparison because the button and the notice hold translated
    // text. The container's title doesn't, so a new title alone keeps the page in its present
    // state.
    const shown = JSON.stringify([address, openMode, scrolling, sandboxMode, chartshow.getLang()]);
    if (shown === this.#shown) return;
    this.#shown = shown;
    this.controlEl.el.replaceChildren(this.#elementFor(address, openMode, scrolling, sandboxMode));
  }

  /**
   * An empty address comes first, since neither the button nor the frame has anything to lead to
   * without one. Every mode but "window" ends in a frame.
   */
  #elementFor(address: string, openMode: string, scrolling: string, sandboxMode: string): HTMLElement {
    const box = h('div', `${cssPrefix}-web_page`);
    const title = this.container.title?.text || address;
    if (!address) return box.innerText(chartshow.t('meiyouwangye')).el;
    if (openMode === 'window') {
      const button = h('button', `${cssPrefix}-web_open`).attr({ type: 'button', title: address });
      return box.child(button.innerText(chartshow.t('dakaiwangye')).on('click', () => openAddress(address))).el;
    }
    // The addresses of the configuration and the server count as the client's own, so even in
    // "open" mode sandboxOf gives their pages no origin.
    const sandbox = sandboxOf(sandboxMode, address, [getters('configApi'), getters('serverAddress')]);
    return h('iframe', `${cssPrefix}-web_frame`).attr({
      title,
      scrolling,
      sandbox,
      referrerpolicy: 'no-referrer',
      src: address,
    }).el;
  }
}

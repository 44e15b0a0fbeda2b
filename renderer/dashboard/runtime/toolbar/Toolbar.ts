/*
 * Draws the strip of buttons above a dashboard and runs what they do. Showing it stores the query
 * callback and then renders: the settings are read, buttons that the reader may not use are
 * dropped, and the query button, the standard ones and the author's own follow in that order, all
 * made by one shared builder. A serialised snapshot of the inputs decides whether the strip is
 * rebuilt at all.
 */
import type { TextKey } from '../../../charts/core/definition/Block';
import type { CleanHtml } from '../../../kernel/html/markup';
import './toolbar.css';
import { chartshow } from '../../../charts/core/base/chartshow';
import { cssPrefix } from '../../../charts/core/base/cssPrefix';
import { ENLARGE_SVG, PICTURE_SVG, TABLE_SVG } from '../../../charts/core/frame/toolbarIcons';
import type { Dashboard, ToolbarButton } from '../../../contracts/dashboard';
import type { PanelStyles } from '../../../contracts/query';
import { queryButtonText } from '../../../query';
import { h } from '../../../widgets/base/h';
import { LOADING_SVG, lines } from '../../../widgets/base/icons';
import { authorIcon } from '../authorIcon';
import type { Surroundings, ToolbarStrip } from '../types';
import { type CustomButton, getToolbarConfig, isShowButtonList, type ToolbarEntry, toolbarButtonList } from './buttons';
import { chosenColour } from './chosenColour';
import { exportDashboard, printDashboard } from './exports';

interface StandardButton {
  icon: CleanHtml;
  /** Its usual text. */
  text: TextKey;
  /** Which right of the reader it needs. */
  right?: 'export' | 'print';
  /**
   * The result matters: a promise keeps the button disabled until it settles, anything else leaves
   * it as it is.
   */
  run(dashboard: Dashboard): unknown;
}

/**
 * The keys are those under which the toolbar's settings hold a button, so a saved entry finds its
 * picture, text and action by its own key.
 */
const STANDARD: Readonly<Record<ToolbarButton, StandardButton>> = {
  full: { icon: ENLARGE_SVG, text: 'quanping', run: (dashboard) => dashboard.modeFullScreen() },
  refresh: {
    icon: lines('M13.4 6.6A5.6 5.6 0 0 0 3 5.4M2.6 2.6v3h3M2.6 9.4A5.6 5.6 0 0 0 13 10.6M13.4 13.4v-3h-3'),
    text: 'shuaxin',
    run: (dashboard) => dashboard.refreshEvent(),
  },
  print: {
    icon: lines('M4.4 5.6V2.2h7.2v3.4M4.4 11.4H2.2V5.6h11.6v5.8h-2.2M4.4 9.2h7.2v4.6H4.4Z'),
    text: 'dayin',
    right: 'print',
    run: printDashboard,
  },
  download: {
    icon: PICTURE_SVG,
    text: 'daochutupian',
    right: 'export',
    run: (dashboard) => exportDashboard(dashboard, 'picture'),
  },
  downloadPdf: {
    icon: lines('M9.2 2H3.6v12h8.8V5.2L9.2 2v3.2h3.2M6 8.4h4M6 11h4'),
    text: 'daochupdf',
    right: 'export',
    run: (dashboard) => exportDashboard(dashboard, 'pdf'),
  },
  downloadExcel: {
    icon: TABLE_SVG,
    text: 'daochuexcel',
    right: 'export',
    run: (dashboard) => exportDashboard(dashboard, 'workbook'),
  },
};

/** A newer client may know others. */
const standardButton = (key: string): StandardButton | undefined => STANDARD[key as ToolbarButton];

const QUERY_SVG = lines('M7 2.4a4.6 4.6 0 1 0 0 9.2a4.6 4.6 0 0 0 0-9.2M10.4 10.4l3.2 3.2');

/** The settings without the buttons that this reader has no right to. */
function offered({ page, options }: Dashboard) {
  const toolbar = getToolbarConfig(page.toolbar);
  // Only an explicit false refuses: without permissions, or without the right in them, the button
  // stays. Keys that are no standard button, such as color and customButton, pass as well, so the
  // result can still be read as settings.
  const isRefused = (key: string) => {
    const { right } = standardButton(key) ?? {};
    return right !== undefined && options.permissions?.[right] === false;
  };
  return Object.fromEntries(Object.entries(toolbar).filter(([key]) => !isRefused(key)));
}

const name = `${cssPrefix}-toolbar`;

/** A drawing or an address. Some icons only have a name, which says nothing here. */
function pictureOf(icon: unknown) {
  const text = typeof icon === 'string' ? icon.trim() : '';
  if (text.startsWith('<svg')) return { type: 1, name: text };
  // Takes http, https and data:image addresses and paths that begin with /, ./ or ../. So
  // "./a.png" is an address, while "a.png" counts as a mere name and gives no picture.
  return /^(https?:|data:image|\.{0,2}\/)/i.test(text) ? { type: 2, name: text } : {};
}

/** The strip of buttons above a dashboard. */
export class Toolbar implements ToolbarStrip {
  readonly #strip = h('div', `${name} no-print`).attr({ role: 'toolbar' });
  /**
   * What the strip was last drawn from. It starts empty, which no serialised list equals, so the
   * first render always draws.
   */
  #shown = '';
  #openQuery?: () => void;

  constructor(private readonly dashboard: Dashboard) {}

  get el(): HTMLElement {
    return this.#strip.el;
  }

  show(openQuery?: () => void): void {
    // Must come before rendering, which adds the query button only if there is a callback. The
    // button reads this field when it is clicked, so a new callback works even where the strip
    // isn't redrawn.
    this.#openQuery = openQuery;
    this.#render();
    this.#strip.show();
  }

  hide(): void {
    this.#strip.hide();
  }

  destroy(): void {
    this.el.remove();
  }

  /** Anew only when it has changed: nobody should lose the button under the pointer. */
  #render(): void {
    const toolbar = offered(this.dashboard);
    const styles = this.dashboard.page.paramsConfig?.panelStyles ?? {};
    const query = this.#openQuery && queryButtonText(styles);
    // The language belongs here because the texts are drawn in it: without it, a change of
    // language would leave the old words standing.
    const state = JSON.stringify([toolbar, query, styles, chartshow.getLang()]);
    if (state === this.#shown) return;
    this.#shown = state;
    const { initButtonList, customButtonList } = toolbarButtonList(toolbar);
    // An empty value removes the property, so a colour that was chosen before doesn't linger.
    this.#strip.el.style.setProperty(`--${name}-color`, chosenColour(toolbar.color) ?? '');
    this.el.replaceChildren(
      ...(query ? [this.#queryButton(query, styles)] : []),
      ...initButtonList.flatMap((entry) => this.#standardButton(entry) ?? []),
      ...customButtonList.map((entry) => this.#customButton(entry)),
    );
  }

  #queryButton(text: string, { color, bgColor }: PanelStyles): HTMLElement {
    const button = this.#button({ text, title: text, icon: QUERY_SVG, run: () => this.#openQuery?.() });
    // The author's text colour counts only together with a background.
    return h(button).css({ color: bgColor && color, background: bgColor }).el;
  }

  #standardButton({ _key, name: text, icon }: ToolbarEntry): HTMLElement | undefined {
    const button = standardButton(_key);
    // An unknown key makes no button; the caller turns this into an empty list, which flatMap
    // drops.
    if (!button) return undefined;
    const usual = chartshow.t(button.text);
    // Without a saved name and icon the button has its usual text and picture. Once either is
    // saved, only what the author kept shows: a name alone gives text without a picture, an open
    // icon alone gives a picture without text. The title keeps the usual text in each case.
    const isPlain = text === undefined && icon === undefined;
    const shows = { text: isPlain ? usual : (text ?? ''), icon: isPlain || icon?.open === true };
    return this.#button({
      text: shows.text,
      title: usual,
      icon: shows.icon ? button.icon : null,
      chosen: icon,
      run: () => button.run(this.dashboard),
    });
  }

  #customButton({ name: text = '', content }: CustomButton): HTMLElement {
    // Without content a click does nothing.
    const jump = () => content && this.dashboard.trigger('_penetrate', { content, values: null });
    return this.#button({ text, title: text, icon: null, run: jump });
  }

  #button({ text, title, icon, chosen, run }: ButtonLook): HTMLElement {
    const label = text || title; // a narrow page shows the icon alone
    const button = h('button', `${name}_button`).attr({ type: 'button', title: label, 'aria-label': label });
    const picture = h('span', `${name}_icon`);
    if (icon) picture.html(icon);
    const colour = chosenColour(chosen?.color);
    picture.css('color', colour);
    // The author's picture takes the place of the usual one within the same span, so it too
    // appears only where an icon is to be shown.
    const own = authorIcon({ ...pictureOf(chosen?.icon), color: colour }, `${name}_own`);
    if (own) picture.el.replaceChildren(own.el);
    // Holds the nodes themselves, since the loading mark pushes them out of the span and they have
    // to return afterwards.
    const drawn = [...picture.el.childNodes];
    if (icon) button.child(picture);
    if (text) button.child(h('span').innerText(text));
    button.on('click', async () => {
      const result = run();
      if (!(result instanceof Promise)) return;
      // Disabled while the work runs, so a second click can't start it again.
      button.disabled(true).attr('aria-busy', true);
      if (icon) picture.html(LOADING_SVG);
      // A rejection is logged and ends here, so the picture comes back and the button is enabled
      // after a failure, too.
      await result.catch((error: unknown) => console.error('[Dashboard]', error));
      picture.el.replaceChildren(...drawn);
      button.disabled(false).attr('aria-busy', null);
    });
    return button.el;
  }
}

/**
 * An empty text leaves the picture alone, and the title then serves as label and tooltip.
 */
interface ButtonLook {
  text: string;
  title: string;
  icon: CleanHtml | null;
  /** What the author made of it. */
  chosen?: ToolbarEntry['icon'];
  run(): unknown;
}

export const toolbar: NonNullable<Surroundings['toolbar']> = {
  // Counts after the rights are applied: a toolbar whose buttons are all refused has none. The
  // query button isn't counted.
  hasButtons: (dashboard) => isShowButtonList(offered(dashboard)),
  create: (dashboard) => new Toolbar(dashboard),
};

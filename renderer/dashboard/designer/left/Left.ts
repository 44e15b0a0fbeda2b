/*
 * Draws the bar of menu buttons and remembers which entry is open. A press goes through `#select`,
 * which marks the button and then passes the open number to the `show` callback, with 0 for
 * closing. If the panel closes in another way, `close` has to be called; otherwise the next press
 * on that entry would count as closing it.
 */
import './left.css';
import type { CleanHtml } from '../../../kernel/html/markup';
import { h } from '../../../widgets/base/h';
import { icon, lines } from '../../../widgets/base/icons';
import type { DashboardDesignerOptions } from '../engine/contracts';
import { say } from '../texts';

/** What the panel beside the menu can show, by its number. */
export const MENU = {
  layers: 1,
  charts: 2,
  texts: 3,
  tables: 4,
  filters: 5,
  navigation: 6,
  models: 7,
  others: 8,
  templates: 9,
} as const;

interface MenuEntry {
  title: string;
  picture: CleanHtml;
}

/**
 * Whole-number keys are listed in rising order however they are written, so the numbers in `MENU`
 * decide the order of the buttons.
 */
const ENTRIES: Readonly<Record<number, MenuEntry>> = {
  [MENU.layers]: {
    title: '组件图层',
    picture: lines('M8 2.2l6 3.2-6 3.2-6-3.2Z', 'M2 8.2l6 3.2 6-3.2', 'M2 11l6 3.2 6-3.2'),
  },
  [MENU.charts]: {
    title: '图表控件',
    picture: lines('M2.2 2.2v11.6h11.6', 'M5.2 11V7.6', 'M8.4 11V4.4', 'M11.6 11V6'),
  },
  [MENU.texts]: {
    title: '图文控件',
    picture: lines('M2 2.8h12v10.4H2Z', 'M2 11l3.6-3.6 3 3 2-2 3.4 3', 'M10.6 5.4v.1'),
  },
  [MENU.tables]: { title: '表格控件', picture: lines('M2 2.8h12v10.4H2Z', 'M2 6.2h12', 'M2 9.7h12', 'M6.2 2.8v10.4') },
  [MENU.filters]: { title: '过滤控件', picture: lines('M2 2.8h12L9.4 8.4v5l-2.8-1.8V8.4Z') },
  [MENU.navigation]: { title: '导航控件', picture: lines('M13.6 2.4l-4 11.2-2.2-5-5-2.2Z') },
  [MENU.models]: {
    title: '模型控件',
    picture: lines('M8 1.8l5.4 3v6.4L8 14.2l-5.4-3V4.8Z', 'M2.6 4.8l5.4 3 5.4-3', 'M8 7.8v6.4'),
  },
  [MENU.others]: {
    title: '其他控件',
    picture: lines(
      'M2.4 2.4h4.4v4.4H2.4Z',
      'M9.2 2.4h4.4v4.4H9.2Z',
      'M2.4 9.2h4.4v4.4H2.4Z',
      'M11.4 9.2v4.4M9.2 11.4h4.4',
    ),
  },
  [MENU.templates]: { title: '模板中心', picture: lines('M2 2.6h12v10.8H2Z', 'M2 5.8h12', 'M6 5.8v7.6') },
};

/**
 * Fails for 0 and for numbers without an entry, so callers deal with 0 first.
 */
export const titleOf = (entry: number): string => say(ENTRIES[entry]!.title);

/** The narrow bar on the edge of the designer: what can be placed, the layers, and ready-made dashboards. */
export class Left {
  readonly el = h('nav', 'lmchart-left');
  readonly #buttons = new Map<number, HTMLElement>();
  /** The open entry; 0 when there is none. */
  #open = 0;

  constructor(
    { hideTemplateCenter }: Pick<DashboardDesignerOptions, 'hideTemplateCenter'>,
    private readonly show: (entry: number) => void,
  ) {
    for (const [key, { picture }] of Object.entries(ENTRIES)) {
      // Keys come out as strings, while `MENU` and `#open` are compared with `===` as numbers.
      const entry = Number(key);
      if (entry === MENU.templates && hideTemplateCenter === true) continue;
      const button = h('button', 'left_but_item')
        .attr({ type: 'button', 'aria-expanded': false })
        .child(icon(picture))
        .child(h('span').innerText(titleOf(entry)))
        .on('click', () => this.#select(entry));
      this.#buttons.set(entry, button.el);
      this.el.child(button);
    }
  }

  #select(entry: number): void {
    // With 2 open, a press on 2 closes it and reports 0; a press on 5 switches to it and reports
    // 5. Marking comes first, because the next line reads the new state.
    this.#mark(entry === this.#open ? 0 : entry);
    this.show(this.#open);
  }

  #mark(open: number): void {
    this.#open = open;
    for (const [entry, button] of this.#buttons) {
      h(button)
        .attr('aria-expanded', entry === open)
        // The list of layers often stays open: it is a part of the page then.
        .active(entry === open && entry !== MENU.layers);
    }
  }

  /** The panel was closed. */
  close(): void {
    // Only the marks change. `show` is not called, since the panel is already closed.
    this.#mark(0);
  }

  destroy(): void {
    this.el.el.remove();
  }
}

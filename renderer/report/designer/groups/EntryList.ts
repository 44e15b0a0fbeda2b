/*
 * Shows entries as rows of controls and hands every edit to its owner as a whole new list. The
 * owner stores it and calls `show` again; `shown` holds what the controls display already, so an
 * edit made in them does not rebuild them.
 */
import { isEqual } from 'lodash';
import { h } from '../../../widgets/base/h';
import { icon, MINUS_CIRCLE_OUTLINED_SVG } from '../../../widgets/base/icons';
import { displayText } from '../../../widgets/base/texts';

interface Widget {
  destroy(): void;
}

/** Rows of a few controls each, which the author adds and takes out. */
export class EntryList<Entry extends object> {
  readonly el = h('div', 'lm-report-groups-entries').el;
  private shown: unknown;
  private entries: readonly Entry[] = [];
  private widgets: Widget[] = [];

  constructor(
    private readonly build: (place: HTMLElement, entry: Entry, change: (part: Partial<Entry>) => void) => Widget[],
    private readonly changed: (entries: Entry[]) => void,
  ) {}

  /** `choices`: what the controls offer. What the author has just chosen himself needs no new controls. */
  show(entries: readonly Entry[], choices: unknown): void {
    const next = [entries, choices];
    // Set before the early return, because the handlers of rows that stay read from it.
    this.entries = entries;
    if (isEqual(next, this.shown)) return;
    this.shown = next;
    this.release();
    this.el.replaceChildren(
      ...entries.map((_, place) => {
        const row = h('div', 'lm-report-groups-entry').el;
        const write = (part: Partial<Entry>) => {
          const written = this.entries.map((entry, index) => (index === place ? { ...entry, ...part } : entry));
          // Goes before `changed`, from which the owner may call `show` at once.
          this.shown = [written, choices];
          this.changed(written);
        };
        this.widgets.push(...this.build(row, entries[place]!, write));
        const remove = h('button', 'lm-report-groups-icon').attr({ type: 'button', title: displayText('删除') });
        remove.child(icon(MINUS_CIRCLE_OUTLINED_SVG));
        // `shown` is left alone here, so the shorter list differs from it and the rows are rebuilt
        // with new places.
        remove.on('click', () => this.changed(this.entries.filter((_entry, index) => index !== place)));
        row.append(remove.el);
        return row;
      }),
    );
  }

  add(entry: Entry): void {
    this.changed([...this.entries, entry]);
  }

  private release(): void {
    // `splice(0)` empties the list first, so no widget is destroyed twice.
    for (const widget of this.widgets.splice(0)) widget.destroy();
  }

  destroy(): void {
    this.release();
    this.el.remove();
  }
}

import Sortable from 'sortablejs';
import { h } from '../../../widgets/base/h';
import { icon, PLUS_OUTLINED_SVG } from '../../../widgets/base/icons';
import { iconButton } from '../../../widgets/button/iconButton';
import { LmButton } from '../../../widgets/button/LmButton';
import { LmDropdown } from '../../../widgets/dropdown/LmDropdown';
import { dragHandle, moveRow } from '../dragHandle';
import { MORE_SVG } from '../icons';
import { cssPrefix, messageDox, t } from '../toolkit';

interface MenuEntry {
  key: string;
  label: string;
}

export interface EntryListOptions<Entry> {
  /** What the row of an entry says, as plain text. */
  nameOf(entry: Entry): string;
  /** A second line, where the name alone doesn't say enough. */
  detailOf?(entry: Entry): string;
  /** A colour that marks the entry. */
  colourOf?(entry: Entry): string | undefined;
  addLabel: string;
  /** The kinds of entries among which the author chooses; asked each time that the menu opens. */
  kinds?(): MenuEntry[];
  /** A new entry, or null where the author gave it up. What is tried out meanwhile shows in the preview. */
  create(kind: string, tryOut: (draft: Entry) => void): Promise<Entry | null>;
  edit(entry: Entry, tryOut: (draft: Entry) => void): Promise<Entry | null>;
  /** What is asked before an entry is deleted; without it, it goes at once. */
  question?: string;
  isDisabled?: boolean;
  changed(entries: Entry[]): void;
  /** Null ends it. */
  tried?(entries: Entry[] | null): void;
}

const NAME = `${cssPrefix}-entries`;

/** A list of records that authors add, edit, delete and put in order. Each row knows its own entry. */
export class EntryList<Entry extends object> {
  readonly el = h('div', NAME).el;
  private readonly rows = h('div', `${NAME}_rows`);
  private readonly sortable: Sortable;
  private readonly entryOf = new Map<Element, Entry>();
  private menus: { destroy(): void }[] = [];
  private readonly add: { destroy(): void };

  constructor(
    private entries: readonly Entry[],
    private readonly options: EntryListOptions<Entry>,
  ) {
    this.el.append(this.rows.el);
    this.add = this.createAdd();
    this.sortable = Sortable.create(this.rows.el, {
      handle: `.${cssPrefix}-drag_handle`,
      animation: 150,
      disabled: options.isDisabled,
      onEnd: () => this.reorder(),
    });
    this.draw();
  }

  setEntries(entries: readonly Entry[]): void {
    this.entries = entries;
    this.draw();
  }

  destroy(): void {
    this.sortable.destroy();
    this.add.destroy();
    for (const menu of this.menus) menu.destroy();
    this.el.remove();
  }

  private reorder(): void {
    this.change([...this.rows.el.children].map((row) => this.entryOf.get(row)!));
  }

  /** All rows are new then: the focus stays with the one that was moved. */
  private moveByKey(row: Element, key: string): boolean {
    if (!moveRow(row, key)) return false;
    const place = [...this.rows.el.children].indexOf(row);
    this.reorder();
    this.rows.el.children[place]?.querySelector<HTMLElement>('[role="button"]')?.focus();
    return true;
  }

  private change(entries: Entry[]): void {
    this.setEntries(entries);
    this.options.changed(entries);
  }

  private draw(): void {
    for (const menu of this.menus.splice(0)) menu.destroy();
    this.entryOf.clear();
    this.rows.el.replaceChildren(
      ...this.entries.map((entry) => {
        const row = this.createRow(entry);
        this.entryOf.set(row, entry);
        return row;
      }),
    );
  }

  private createRow(entry: Entry): HTMLElement {
    const { nameOf, detailOf, colourOf, isDisabled } = this.options;
    const name = nameOf(entry);
    const detail = detailOf?.(entry);
    const colour = colourOf?.(entry);
    const label = h('button', `${NAME}_name`)
      .attr({ type: 'button', title: [name, detail].filter(Boolean).join('\n'), disabled: isDisabled ? '' : null })
      .children(
        name,
        colour ? h('i', `${NAME}_colour`).css('backgroundColor', colour) : null,
        detail ? h('small').innerText(detail) : null,
      )
      .on('click', () => void this.edit(entry));
    const row = h('div', `${NAME}_row`);
    if (isDisabled) return row.child(label).el;
    row.children(
      dragHandle((key) => this.moveByKey(row.el, key), name),
      label,
    );
    this.menus.push(
      new LmDropdown(row.el, {
        placement: 'bottomRight',
        children: iconButton(MORE_SVG, t('gengduo')).el,
        items: [
          { key: 'edit', label: t('bianji') },
          { key: 'delete', label: t('shanchu') },
        ],
        onClick: ({ key }) => void (key === 'edit' ? this.edit(entry) : this.remove(entry)),
      }),
    );
    return row.el;
  }

  private createAdd(): { destroy(): void } {
    const { addLabel, kinds, isDisabled } = this.options;
    const create = (kind: string) =>
      this.ask(
        (tryOut) => this.options.create(kind, tryOut),
        (entry) => [...this.entries, entry],
      );
    const button = { size: 'small', icon: icon(PLUS_OUTLINED_SVG), children: addLabel, disabled: isDisabled } as const;
    if (!kinds) return new LmButton(this.el, { ...button, onClick: () => void create('') });
    const trigger = new LmButton(document.createDocumentFragment(), button);
    const menu = new LmDropdown(this.el, {
      children: trigger.rootElement,
      disabled: isDisabled,
      items: kinds(),
      onOpenChange: (isOpen) => {
        if (isOpen) menu.setItems(kinds());
      },
      onClick: ({ key }) => void create(key),
    });
    return {
      destroy() {
        menu.destroy();
        trigger.destroy();
      },
    };
  }

  private edit(entry: Entry): Promise<void> {
    return this.ask(
      (tryOut) => this.options.edit(entry, tryOut),
      (next) => this.entries.map((one) => (one === entry ? next : one)),
    );
  }

  /** Puts into the list what the author answers. */
  private async ask(
    question: (tryOut: (draft: Entry) => void) => Promise<Entry | null>,
    withEntry: (entry: Entry) => Entry[],
  ): Promise<void> {
    const entry = await question((draft) => this.options.tried?.(withEntry(draft)));
    if (entry) this.change(withEntry(entry));
    else this.options.tried?.(null);
  }

  private remove(entry: Entry): void {
    const { question } = this.options;
    const go = () => this.change(this.entries.filter((one) => one !== entry));
    if (question) new messageDox({ content_title: t('shanchu'), content: question, fn: go }).show();
    else go();
  }
}

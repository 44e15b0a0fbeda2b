/*
 * Joins an EntryList to the interface of a property control. The options of a subclass come from a
 * function that receives a getter, so that its callbacks read the current list and not the first
 * one.
 */
import { recordsIn } from '../../../kernel/records';
import type { Form, SchemaItem } from '../contracts';
import { PropertyControl } from '../PropertyControl';
import { EntryList, type EntryListOptions } from './EntryList';

/** A setting that is a list of records. Each change reports the whole list. */
export class ListControl<Entry extends object> extends PropertyControl<Entry[]> {
  readonly el: HTMLElement;
  override readonly isWide = true;
  private entries: Entry[];
  private readonly list: EntryList<Entry>;

  constructor(
    item: SchemaItem,
    options: (entries: () => readonly Entry[]) => Omit<EntryListOptions<Entry>, 'changed' | 'tried' | 'isDisabled'>,
    form?: Form,
  ) {
    const { key = '', disabled } = item;
    const entries = recordsIn(item.default) as Entry[];
    super({ key, default: entries });
    this.entries = entries;
    this.list = new EntryList(entries, {
      ...options(() => this.entries),
      isDisabled: Boolean(disabled),
      changed: (next) => {
        // Stored before the event goes out, so that a listener calling getValue gets the new list.
        this.entries = next;
        this.trigger('config_update', { key, value: next });
      },
      // Null passes through and ends the try-out; without a form, drafts show nowhere.
      tried: (next) => form?.tryOut(next && new Map([[item, next]])),
    });
    this.el = this.list.el;
  }

  getValue(): Entry[] {
    return this.entries;
  }

  /**
   * Redraws the rows without a config_update.
   */
  setValue(entries: Entry[] | undefined): void {
    this.entries = recordsIn(entries) as Entry[];
    this.list.setEntries(this.entries);
  }

  destroy(): void {
    this.list.destroy();
  }
}

import type { CellValue } from '../../../contracts/sheet';
import { Choices } from './Choices';

/** What a text may be completed with: a value, or a word with its title. */
export type Suggestion = CellValue | { key: string; title: string };

const keyOf = (item: Suggestion) => (typeof item === 'object' && item ? item.key : String(item ?? ''));

/** The list under a cell that is filled in: the values that it may have, or what stands behind a "$". */
export class Suggest extends Choices<Suggestion> {
  private items: readonly Suggestion[] = [];

  constructor(itemClick: (item: Suggestion) => void) {
    super('lm-report-suggest', (item) => {
      this.hide();
      itemClick(item);
    });
  }

  setItems(items: readonly Suggestion[]): void {
    this.items = items;
  }

  /** Shows what begins with a word, in small or capital letters. */
  search(word: string): void {
    const beginning = word.trim().toLowerCase();
    const found = this.items.filter((item) => keyOf(item).toLowerCase().startsWith(beginning));
    this.show(
      found.map((item) =>
        typeof item === 'object' && item ? { item, label: item.key, detail: item.title } : { item, label: keyOf(item) },
      ),
    );
  }
}

import type { CellValue } from '../../../contracts/sheet';
import { Choices } from './Choices';

interface Word {
  key: string;
  title: string;
}

/** What the page around a sheet offers for a cell: "单价：12" writes the 12. One with the mark becomes a placeholder. */
export interface OfferedText {
  name: string;
  isJMTOneKey?: boolean;
}

/** What a text may be completed with: a value, a word with its title, or an offer. */
export type Suggestion = CellValue | Word | OfferedText;

const isWord = (item: Suggestion): item is Word => typeof item === 'object' && item !== null && 'key' in item;
export const isOffered = (item: Suggestion): item is OfferedText =>
  typeof item === 'object' && item !== null && 'name' in item;

const keyOf = (item: Suggestion) => (isWord(item) ? item.key : isOffered(item) ? item.name : String(item ?? ''));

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
    this.show(found.map((item) => ({ item, label: keyOf(item), detail: isWord(item) ? item.title : undefined })));
  }
}

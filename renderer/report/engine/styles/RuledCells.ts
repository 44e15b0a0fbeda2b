import type { CellStyle } from '../../../contracts/sheet';
import { type Instances, lowerBound } from '../references/instances';

/** How far the style of a rule reaches. */
export type Reach = 'cell' | 'row' | 'column';

export interface RuleStyle {
  style: CellStyle;
  reach: Reach;
  height?: number;
  width?: number;
}

const UNKNOWN = 0;
const NONE = 1;

/** The cells that a template cell has become, and which of its rules holds for each: found when somebody asks. */
export class RuledCells {
  /** For each row the number of its rule, from 2. */
  readonly #found: Uint16Array;

  constructor(
    readonly instances: Instances,
    readonly styles: readonly RuleStyle[],
    /** The place of the first rule that holds for a row; negative when none does. */
    readonly find: (place: number) => number,
  ) {
    this.#found = new Uint16Array(instances.rows.length);
  }

  on(row: number): RuleStyle | undefined {
    const place = lowerBound(this.instances.rows, row);
    return this.instances.rows[place] === row ? this.#at(place) : undefined;
  }

  #at(place: number): RuleStyle | undefined {
    if (this.#found[place] === UNKNOWN) this.#found[place] = this.find(place) + 1 + NONE;
    return this.styles[this.#found[place]! - 1 - NONE];
  }

  /** The last row whose rule is one of those that are looked for, and that rule. */
  findLast(isWanted: (rule: RuleStyle) => boolean): { row: number; rule: RuleStyle } | undefined {
    if (!this.styles.some(isWanted)) return undefined;
    for (let place = this.#found.length - 1; place >= 0; place--) {
      const rule = this.#at(place);
      if (rule && isWanted(rule)) return { row: this.instances.rows[place]!, rule };
    }
    return undefined;
  }
}

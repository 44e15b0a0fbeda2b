/** What one run of an author's script may use. Work that it starts and that ends later counts too. */
const MOST_STEPS = 100_000;
const LONGEST_TEXT = 1_000_000;
export const LONGEST_LIST = 100_000;

/** Work on long texts and lists counts by their length, as it runs outside the steps of the script. */
const ENTRIES_PER_STEP = 64;
const CHARACTERS_PER_STEP = 256;
const COMPARISONS_PER_STEP = 4096;

export class ScriptError extends Error {
  override name = 'ScriptError';
}

export interface Budget {
  left: number;
}

export const newBudget = (steps = MOST_STEPS): Budget => ({ left: steps });

let active: Budget | undefined;

/** Runs a piece of a script on this budget; a piece called from another script uses that one's. */
export function spend<Result>(budget: Budget, work: () => Result): Result {
  const outer = active;
  active = outer ?? budget;
  try {
    return work();
  } finally {
    active = outer;
  }
}

/** A run of its own, whoever is running now. */
export function begin<Result>(budget: Budget, work: () => Result): Result {
  const outer = active;
  active = budget;
  try {
    return work();
  } finally {
    active = outer;
  }
}

export function step(count = 1): void {
  if (!active) return;
  // A script chooses some lengths itself, also impossible ones: those give nothing back.
  active.left -= count > 0 ? count : 1;
  if (active.left < 0) throw new ScriptError('The script takes too long');
}

export function checkLength(length: number): void {
  if (length > LONGEST_TEXT) throw new ScriptError('The script makes a text that is too long');
}

export function checkText(length: number): void {
  checkLength(length);
  step(1 + Math.floor(length / CHARACTERS_PER_STEP));
}

/** Comparing or converting a text takes as long as it is. */
export function checkRead(text: string): void {
  if (text.length >= CHARACTERS_PER_STEP) step(text.length / CHARACTERS_PER_STEP);
}

/** Looking for a part that almost fits everywhere takes as long as the text times the part. */
export function checkSearch(text: string, part: string): void {
  step((text.length * part.length) / COMPARISONS_PER_STEP);
}

export function checkList(length: number): void {
  if (!(length <= LONGEST_LIST)) throw new ScriptError('The script makes a list that is too long');
  step(1 + Math.floor(length / ENTRIES_PER_STEP));
}

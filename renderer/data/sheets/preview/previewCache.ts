/** The last answers of previews in this window: a sheet that was seen shows at once. */
import type { PreviewAnswer } from '../../../contracts/data';
import type { Id } from '../../../contracts/widget';
import { onLogout, onOrganisationSwitch } from '../../../shell/core/session';

const MOST_ANSWERS = 20;

const answers = new Map<string, { sheet: string; answer: PreviewAnswer }>();

export const knownAnswer = (key: string): PreviewAnswer | undefined => answers.get(key)?.answer;

export function keepAnswer(key: string, sheet: Id, answer: PreviewAnswer): void {
  answers.delete(key);
  answers.set(key, { sheet: String(sheet), answer });
  const [oldest] = answers.keys();
  if (answers.size > MOST_ANSWERS && oldest !== undefined) answers.delete(oldest);
}

/** Its rows or columns may be others now. */
export function forgetAnswers(sheet: Id): void {
  for (const [key, entry] of answers) if (entry.sheet === String(sheet)) answers.delete(key);
}

onLogout(() => answers.clear());
onOrganisationSwitch(() => answers.clear());

import { isRecord } from '../../../kernel/records';
import type { User } from '../../core/auth';

/** The people in the text of an answer, without the lists that some servers send with each. Fails for what is no list. */
export function parsePeople(text: string): User[] {
  const answer: unknown = JSON.parse(text);
  const list = isRecord(answer) ? [answer.results, answer.data].find(Array.isArray) : answer;
  if (!Array.isArray(list)) throw new Error('The answer holds no list of people');
  return list.filter(isRecord).map((person) => {
    const fields = Object.entries(person).filter(([, value]) => typeof value !== 'object');
    return Object.fromEntries(fields) as User;
  });
}

import { isRecord, type PlainRecord } from '../../../kernel/records';
import type { User } from '../../core/auth';
import { getUserDisplayLabel, getUserDisplayName } from '../userName';

export interface Person extends User {
  /** The name, with the login name where others have the same. */
  shownAs: string;
  /** The name with the login name, to choose from. */
  label: string;
  /** That in small letters: a search compares thousands with each key. */
  searchText: string;
}

/** Fails for what is no list. */
function recordsOf(text: string): PlainRecord[] {
  const answer: unknown = JSON.parse(text);
  const list = isRecord(answer) ? [answer.results, answer.data].find(Array.isArray) : answer;
  if (!Array.isArray(list)) throw new Error('The answer holds no list of people');
  return list.filter(isRecord);
}

/** The reports that one of the people in the text of an answer may see. */
export function parseReportsOf(id: string, text: string): string[] {
  const reports = recordsOf(text).find((person) => String(person.id) === id)?.report_set;
  return Array.isArray(reports) ? reports.map(String) : [];
}

/** The people in the text of an answer, without the lists that some servers send with each. */
export function parsePeople(text: string): Person[] {
  return toPeople(
    recordsOf(text).map((person) => {
      const fields = Object.entries(person).filter(([, value]) => typeof value !== 'object');
      return Object.fromEntries(fields) as User;
    }),
  );
}

export function toPeople(users: readonly User[]): Person[] {
  const names = users.map((user) => getUserDisplayName(user) ?? String(user.id));
  const counts = new Map<string, number>();
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1);
  return users.map((user, place) => {
    const name = names[place] ?? '';
    const label = getUserDisplayLabel(user) || name;
    return { ...user, shownAs: counts.get(name) === 1 ? name : label, label, searchText: label.toLowerCase() };
  });
}

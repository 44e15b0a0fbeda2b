import { otherName, Wording } from './figures';

/** What a question is about: its words, and each two neighbouring Chinese characters. A single one says nothing. */
function termsOf(question: string): string[] {
  const told = new Wording(question).topics.join(' ') || question;
  const terms = told.toLowerCase().match(/\p{Script=Han}+|[\p{L}\d]+/gu) ?? [];
  return [
    ...new Set(
      terms.flatMap((term) => {
        if (!/\p{Script=Han}/u.test(term)) return term.length > 3 ? term.replace(/(?:ies|es|s|y)$/, '') : term;
        return Array.from({ length: term.length - 1 }, (_, place) => term.slice(place, place + 2));
      }),
    ),
  ];
}

/** The texts that say most of what a question asks for, the best first. Words that few of them have count more. */
export function searchTexts<Found>(
  all: readonly Found[],
  textOf: (one: Found) => string,
  question: string,
): { found: Found; score: number }[] {
  // The demo's own documents are found in both languages.
  const texts = all.map((one) => `${textOf(one)}\n${otherName(textOf(one)) ?? ''}`.toLowerCase());
  const terms = termsOf(question).map((term) => {
    const isIn = texts.map((text) => text.includes(term));
    return { isIn, weight: Math.log(1 + all.length / (1 + isIn.filter(Boolean).length)) };
  });
  const most = terms.reduce((sum, { weight }) => sum + weight, 0);
  return all
    .map((found, place) => {
      const hits = terms.reduce((sum, { isIn, weight }) => sum + (isIn[place] ? weight : 0), 0);
      return { found, score: Math.round((hits / most) * 100) / 100 };
    })
    .filter(({ score }) => score > 0)
    .sort((one, other) => other.score - one.score);
}

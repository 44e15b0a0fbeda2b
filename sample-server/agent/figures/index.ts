import type { Id } from '../../../renderer/contracts/widget';
import type { SampleServer } from '../../server';
import { describeSheet, type FigureAnswer, tellAnswer } from './answer';
import { type Language, languageOf } from './names';
import { type FigureQuestion, type Reader, readQuestion, usualQuestion } from './question';
import { readFigures } from './rows';

export { type FigureAnswer, measureName } from './answer';
export { type Language, languageOf, nameIn, otherName } from './names';
export { NUMBER, numberIn } from './periods';
export type { FigureQuestion } from './question';
export { said, Wording } from './Wording';

export type Figures = ReturnType<typeof figuresFor>;

/** The figures that somebody may see, as agents ask for them. */
export function figuresFor(server: SampleServer, reader: Reader) {
  /** Nothing where a message asks for no figure. */
  const read = (message: string, options?: { before?: FigureQuestion; sheets?: readonly Id[] }) =>
    readQuestion(server, reader, message, options);
  const answer = async (question: FigureQuestion, language: Language): Promise<FigureAnswer> =>
    tellAnswer(question, await readFigures(server, reader, question), language);
  /** What can be asked about a sheet; without one about the company's orders. */
  const describe = (language: Language, sheet?: FigureQuestion['sheet']) =>
    describeSheet(server, reader, language, sheet);
  /** Answers a question at once, or says what can be asked. */
  async function ask(message: string): Promise<FigureAnswer> {
    const language = languageOf(message);
    const question = await read(message);
    return question?.measures.length && question.unknown.length === 0
      ? answer(question, language)
      : { text: describe(language, question?.sheet), query: {} };
  }
  /** What a sheet is mostly about, by its first column of texts or by month; nothing for one without figures. */
  const usual = (sheet?: Id, isByTime?: boolean) => usualQuestion(server, reader, sheet, isByTime);
  return { read, answer, describe, ask, usual };
}

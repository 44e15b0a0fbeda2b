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

/** The figures that somebody may see, as agents ask for them. */
export interface Figures {
  /** Nothing where a message asks for no figure. */
  read(
    message: string,
    options?: { before?: FigureQuestion; sheets?: readonly Id[] },
  ): Promise<FigureQuestion | undefined>;
  answer(question: FigureQuestion, language: Language): Promise<FigureAnswer>;
  /** What a sheet is mostly about, by its first column of texts or by month; nothing for one without figures. */
  usual(sheet?: Id, isByTime?: boolean): FigureQuestion | undefined;
  /** Answers a question at once, or says what can be asked. */
  ask(message: string): Promise<FigureAnswer>;
  /** What can be asked about a sheet; without one about the company's orders. */
  describe(language: Language, sheet?: FigureQuestion['sheet']): string;
}

export function figuresFor(server: SampleServer, reader: Reader): Figures {
  const figures: Figures = {
    read: (message, options) => readQuestion(server, reader, message, options),
    answer: async (question, language) => tellAnswer(question, await readFigures(server, reader, question), language),
    async ask(message) {
      const language = languageOf(message);
      const question = await figures.read(message);
      return question?.measures.length && question.unknown.length === 0
        ? figures.answer(question, language)
        : { text: figures.describe(language, question?.sheet), query: {} };
    },
    usual: (sheet, isByTime) => usualQuestion(server, reader, sheet, isByTime),
    describe: (language, sheet) => describeSheet(server, reader, language, sheet),
  };
  return figures;
}

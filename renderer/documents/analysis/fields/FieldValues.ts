import groupBy from 'lodash/groupBy';
import { isUnanswered } from '../../../charts/core/data/columns';
import type { DataRequest } from '../../../contracts/dashboard';
import { type DataBlock, FieldType, type Id } from '../../../contracts/widget';
import type { AdHocDataSet, AnalysisFieldEntry } from '../../../contracts/workspace';
import { filterEntry } from '../../../dashboard/adhoc/query/conditions';
import { columnIdOf, dataSetOf, findColumn } from '../../../dashboard/adhoc/query/fields';
import { cellAggType } from '../../../kernel/aggregation';
import { CompareType, LogicType } from '../../../kernel/conditions';
import { ownValue } from '../../../kernel/records';
import { aggregateCountedValues } from './aggregate';
import type { FieldToken } from './token';

export type FieldValue =
  | { status: 'loading' }
  | { status: 'error'; reason: 'gone' | 'failed' }
  | { status: 'shown'; value: unknown }
  /** The reader may not see the column: a count of it would be 0. */
  | { status: 'hidden' };

/** What the server works out itself. All others are worked out from the different values and their numbers of rows. */
const OF_SERVER: Readonly<Record<string, number>> = {
  sum: cellAggType.sum,
  avg: cellAggType.mean,
  min: cellAggType.min,
  max: cellAggType.max,
};

/** What is asked of a column. */
interface Question {
  dataSetId: Id;
  column: string;
  aggregate: string;
}

interface Entry {
  value: FieldValue;
  readonly listeners: Set<(value: FieldValue) => void>;
}

const GONE: FieldValue = { status: 'error', reason: 'gone' };
const FAILED: FieldValue = { status: 'error', reason: 'failed' };
const LOADING: FieldValue = { status: 'loading' };
const HIDDEN: FieldValue = { status: 'hidden' };

/** The values of the fields in a text. Each is asked for once, however often it stands there, and as few requests as can be are sent. */
export class FieldValues {
  private readonly entries = new Map<string, Entry>();
  private readonly waiting = new Map<string, Question>();

  /** `dataSets` gives nothing while they are being read. */
  constructor(
    private readonly ask: DataRequest,
    private readonly dataSets: () => readonly AdHocDataSet[] | undefined,
  ) {}

  /** Hears of the value of a token, at once and after each change. */
  watch(token: FieldToken, show: (value: FieldValue) => void): () => void {
    const question = this.questionOf(token);
    if (!question) {
      show(this.dataSets() ? GONE : LOADING);
      return () => {};
    }
    const key = keyOf(question);
    const known = this.entries.get(key);
    const entry = known ?? { value: LOADING, listeners: new Set() };
    entry.listeners.add(show);
    if (!known) {
      this.entries.set(key, entry);
      this.want(question);
    }
    show(entry.value);
    return () => entry.listeners.delete(show);
  }

  /** The value that a token shows now. */
  read(token: FieldToken): FieldValue {
    const question = this.questionOf(token);
    return (question && this.entries.get(keyOf(question))?.value) ?? LOADING;
  }

  /** Asks again for those that were not answered. */
  retry(): void {
    for (const [key, { value }] of this.entries) if (value === FAILED) this.want(JSON.parse(key));
  }

  /** Asks for all of them anew. */
  refresh(): void {
    for (const key of this.entries.keys()) this.want(JSON.parse(key));
  }

  private questionOf({ field, dataSetId, aggregate }: FieldToken): Question | undefined {
    const dataSets = this.dataSets() ?? [];
    const places = dataSetId ? [dataSetOf(dataSetId, dataSets)] : dataSets;
    for (const dataSet of places) {
      const column = dataSet && findColumn({ field }, dataSet.fields);
      if (column) return { dataSetId: dataSet.id, column: columnIdOf(column), aggregate };
    }
    return undefined;
  }

  private want(question: Question): void {
    const key = keyOf(question);
    this.tell(key, LOADING);
    // Whatever else the page shows now is asked together.
    if (this.waiting.size === 0) queueMicrotask(() => this.send());
    this.waiting.set(key, question);
  }

  private send(): void {
    const questions = [...this.waiting.values()];
    this.waiting.clear();
    const simple = questions.filter(({ aggregate }) => Object.hasOwn(OF_SERVER, aggregate));
    for (const group of Object.values(groupBy(simple, ({ dataSetId }) => String(dataSetId)))) {
      const entries = group.map(({ column, aggregate }) => ({ column_id: column, aggregate: OF_SERVER[aggregate]! }));
      void this.answer(group, this.ofAll(group[0]!, [], entries), ({ data }, place) => data[0]?.[place]);
    }
    const others = questions.filter((question) => !simple.includes(question));
    for (const group of Object.values(
      groupBy(others, ({ dataSetId, column }) => JSON.stringify([dataSetId, column])),
    )) {
      const [question] = group as [Question];
      const entries = [{ column_id: question.column, aggregate: cellAggType.count }];
      const counted = this.ofAll(question, [{ column_id: question.column, aggregate: null }], entries);
      void this.answer(
        group,
        counted.then((answer) => this.withZeros(question, answer)),
        ({ data }, place) =>
          aggregateCountedValues(
            data.map(([value, rows]) => [value, Number(rows)] as const),
            group[place]!.aggregate,
          ),
      );
    }
  }

  private ofAll(
    { dataSetId }: Question,
    d_fields: AnalysisFieldEntry[],
    m_fields: AnalysisFieldEntry[],
    f_fields: AnalysisFieldEntry[] = [],
  ): Promise<DataBlock> {
    const params = { row: 0, start: 0, preview_row: 0, d_fields, m_fields, f_fields };
    return this.ask({ id: dataSetId, params });
  }

  /** Counts of the server leave out 0, as those of charts do. The rows that have it are asked for by themselves. */
  private async withZeros(question: Question, answer: DataBlock): Promise<DataBlock> {
    const { column } = question;
    const zero = answer.data.find(([value, rows]) => value === 0 && !Number(rows));
    if (!zero) return answer;
    const isZero = { column, data_type: FieldType.number, type: CompareType.Equal, value: 0 };
    const filter = filterEntry({ logic: LogicType.And, params: [isZero] });
    const { data } = await this.ofAll(question, [], [{ column_id: column, aggregate: null }], [filter]);
    const rows = data.filter(([value]) => value === 0).length;
    return { ...answer, data: answer.data.map((row) => (row === zero ? [0, rows] : row)) };
  }

  private async answer(
    questions: readonly Question[],
    asked: Promise<DataBlock>,
    read: (answer: DataBlock, place: number) => unknown,
  ): Promise<void> {
    const answer = await asked.catch(() => undefined);
    const isOneColumn = new Set(questions.map(({ column }) => column)).size === 1;
    const isHidden = (place: number) => {
      const column = answer?.columns[isOneColumn ? 0 : place] ?? '';
      return isUnanswered(ownValue(answer?.masked_columns ?? {}, column), questions[place]!.aggregate);
    };
    questions.forEach((question, place) => {
      const value = answer && (isHidden(place) ? HIDDEN : ({ status: 'shown', value: read(answer, place) } as const));
      this.tell(keyOf(question), value ?? FAILED);
    });
  }

  private tell(key: string, value: FieldValue): void {
    const entry = this.entries.get(key);
    if (!entry) return;
    entry.value = value;
    for (const show of entry.listeners) show(value);
  }
}

const keyOf = ({ dataSetId, column, aggregate }: Question): string => JSON.stringify({ dataSetId, column, aggregate });

import { tidy } from '../../../kernel/numbers';
import { flat } from '../lists';
import { serialOf } from '../serials';
import { countIn, isEmpty, isList, numberIn, readNumber, type Value } from '../values';
import { type LibraryFunction, ofLists } from './adapter';
import { aggregates } from './aggregates';
import { type GroupTotal, groupRows } from './groups';
import { hasPattern, Pattern } from './patterns';

type Test = (value: Value) => boolean;

const OPERATOR = /^(?:>=|<=|<>|>|<|=)/;
const ORDERS: Record<string, (order: number) => boolean> = {
  '>': (order) => order > 0,
  '<': (order) => order < 0,
  '>=': (order) => order >= 0,
  '<=': (order) => order <= 0,
};

const never: Test = () => false;

/** Whether a value fits a criterion: 5, "abc", "a*", ">=10", "<>x". */
export const matchCriteria = (value: Value, criterion: Value): boolean => criterionTest(criterion)(value);

function criterionTest(criterion: Value): Test {
  if (criterion === undefined) return () => true;
  if (criterion === null || criterion === '' || Number.isNaN(criterion)) return never;
  if (typeof criterion === 'number') return sameNumber(criterion);
  if (typeof criterion !== 'string') return (value) => value === criterion;
  const operator = OPERATOR.exec(criterion)?.[0] ?? '';
  const body = criterion.slice(operator.length);
  const order = ORDERS[operator];
  if (order) return inOrder(body, order);
  // "=" alone asks for what is empty, "<>" for what is not.
  const isEqual = operator && body === '' ? (isEmpty as Test) : equalTo(body);
  return operator === '<>' ? (value) => !isEqual(value) : isEqual;
}

const sameNumber =
  (expected: number): Test =>
  (value) =>
    countIn(value) === tidy(expected);

function equalTo(expected: string): Test {
  if (hasPattern(expected)) {
    const pattern = new Pattern(expected);
    return (value) => typeof value === 'string' && pattern.test(value);
  }
  const spelt = readNumber(expected) ?? serialOf(expected);
  if (spelt !== undefined) return sameNumber(spelt);
  const lower = expected.toLowerCase();
  return (value) => typeof value === 'string' && value.toLowerCase() === lower;
}

/** Numbers are compared with numbers and the days of dates, dates with dates, and other texts with such. */
function inOrder(expected: string, holds: (order: number) => boolean): Test {
  const spelt = readNumber(expected.trim());
  if (spelt !== undefined) {
    return (value) => {
      const own = countIn(value);
      return own !== undefined && holds(own - spelt);
    };
  }
  const day = serialOf(expected.trim());
  const lower = expected.toLowerCase();
  return (value) => {
    if (typeof value !== 'string' || value === '') return false;
    const own = serialOf(value);
    if (day !== undefined || own !== undefined) return day !== undefined && own !== undefined && holds(own - day);
    const other = value.toLowerCase();
    return numberIn(value) === undefined && holds(other < lower ? -1 : other === lower ? 0 : 1);
  };
}

interface Question {
  ranges: (readonly Value[])[];
  criteria: Value[];
}

/** The arguments in pairs of range and criterion; what is left over at the end doesn't count. */
function questionOf(args: readonly Value[]): Question {
  const question: Question = { ranges: [], criteria: [] };
  for (let place = 0; place + 1 < args.length; place += 2) {
    question.ranges.push(flat(args[place]));
    question.criteria.push(args[place + 1]);
  }
  return question;
}

/** The places where every criterion holds. */
function* matches({ ranges, criteria }: Question, length: number): Generator<number> {
  const tests = criteria.map(criterionTest);
  for (let place = 0; place < length; place++) {
    if (tests.every((test, index) => test(ranges[index]![place]))) yield place;
  }
}

/** What the values come to where the criteria hold. Columns that are asked again and again are looked up. */
function total(values: readonly Value[], question: Question): GroupTotal {
  const known = groupRows(question.ranges, values.length)?.total(values, question.criteria);
  if (known) return known;
  const found = { sum: 0, count: 0, numbers: 0 };
  for (const place of matches(question, values.length)) {
    const number = numberIn(values[place]);
    found.count++;
    if (number === undefined) continue;
    found.sum += number;
    found.numbers++;
  }
  return found;
}

/** The values beside those of a range: as many as it has. */
function beside(range: Value, values: Value): readonly Value[] {
  const { length } = flat(range);
  const others = flat(values);
  return others.length === length ? others : Array.from({ length }, (_, place) => others[place]);
}

/** A list of criteria gives a list of results, and so on for each further list. */
function forEachCriterion(args: readonly Value[], first: number, compute: LibraryFunction): Value {
  const place = args.findIndex((argument, index) => index >= first && (index - first) % 2 === 0 && isList(argument));
  if (place < 0) return compute(...args);
  return (args[place] as readonly Value[]).map((criterion) =>
    forEachCriterion(args.with(place, criterion), first, compute),
  );
}

const withCriteriaFrom =
  (first: number, compute: LibraryFunction): LibraryFunction =>
  (...args) =>
    forEachCriterion(args, first, compute);

/** The values of the first range that meet the criteria of the others. */
const chosen = (reduce: LibraryFunction) =>
  withCriteriaFrom(2, (range, ...pairs) => {
    const values = flat(range);
    return reduce([...matches(questionOf(pairs), values.length)].map((place) => values[place]));
  });

const count = withCriteriaFrom(1, (...args) => {
  const question = questionOf(args);
  const [range] = question.ranges;
  return range ? total(range, question).count : 0;
});

export const criteriaFunctions = ofLists({
  SUMIFS: withCriteriaFrom(2, (range, ...pairs) => (pairs.length < 2 ? 0 : total(flat(range), questionOf(pairs)).sum)),
  SUMIF: withCriteriaFrom(1, (range, criterion, values = range) =>
    isEmpty(criterion) ? 0 : total(beside(range, values), questionOf([range, criterion])).sum,
  ),
  COUNTIFS: count,
  COUNTIF: count,
  AVERAGEIF: withCriteriaFrom(1, (range, criterion, values = range) => {
    const { sum, numbers } = total(beside(range, values), questionOf([range, criterion]));
    return numbers ? sum / numbers : 0;
  }),
  AVERAGEIFS: chosen(aggregates.AVERAGE),
  MAXIFS: chosen(aggregates.MAX),
  MINIFS: chosen(aggregates.MIN),
});

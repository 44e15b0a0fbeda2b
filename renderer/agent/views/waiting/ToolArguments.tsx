import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isTooDeep, withoutDepths } from '../../../../bridge/nesting';
import type { LocalToolConfirmation } from '../../../../bridge/records';
import { showHidden } from '../../../kernel/hiddenCharacters';
import { isRecord, type PlainRecord } from '../../../kernel/records';

const FIRST_PART = 20_000;

export function isFilled(value: unknown): boolean {
  if (value === undefined || value === null) return false;
  if (typeof value === 'string') return value.trim() !== '';
  if (Array.isArray(value)) return value.length > 0;
  return typeof value !== 'object' || Object.keys(value).length > 0;
}

/** A list without lists or records in it, such as the cells of a row. */
const PLAIN_LIST = /\[\n\s+([^\s[\]{}][^[\]{}]*?)\n\s+\]/g;

/** Records line by line, and each row of a table on one. */
function wholeText(value: unknown): string {
  if (typeof value !== 'object') return String(value);
  if (isTooDeep(value)) return JSON.stringify(withoutDepths(value)); // most of it would be the blanks before the lines
  const lines = JSON.stringify(value, null, 2);
  return lines.replace(PLAIN_LIST, (_list, items: string) => `[${items.replace(/\n\s+/g, ' ')}]`);
}

/** Arguments may come as JSON text. */
export function readArguments(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  try {
    return JSON.parse(value);
  } catch {
    return value;
  }
}

/** The records that a call concerns, when it names several things in one list. */
function recordsOf(input: unknown): PlainRecord[] {
  const list = Array.isArray(input) ? input : isRecord(input) ? input.records : undefined;
  return Array.isArray(list) && list.length > 0 && list.every(isRecord) ? list : [];
}

interface ToolArgumentsProps {
  input: unknown;
  /** Names for the fields; a field without one has its own. */
  fieldTitles?: Record<string, string>;
}

/** What a tool is about to be called with. */
export function ToolArguments({ input, fieldTitles }: ToolArgumentsProps) {
  const { t } = useTranslation('components/agentChat');
  const value = readArguments(input);
  const records = recordsOf(value);
  const rest = isRecord(value) && records.length ? { ...value, records: undefined } : value;
  if (!isFilled(value)) return null;
  return (
    <ArgumentsBox>
      {isRecord(rest) ? (
        <FieldList fields={filledOf(rest)} fieldTitles={fieldTitles} />
      ) : (
        !records.length && <WholeText value={value} />
      )}
      {records.map((record, index) => (
        <section key={index}>
          <h4>
            <span className="chat-sdk-record-number">{index + 1}</span>
            {t('dijitiao', { number: index + 1 })}
          </h4>
          <FieldList fields={filledOf(record)} fieldTitles={fieldTitles} />
        </section>
      ))}
    </ArgumentsBox>
  );
}

/** What is about to run on this device, whole. What the tool does not read stands last. */
export function LocalToolArguments({ item }: { item: LocalToolConfirmation }) {
  const { t } = useTranslation('components/agentChat');
  const { arguments: input, parameters } = item;
  const read = parameters.filter((name) => Object.hasOwn(input, name));
  const others = filledOf(input).filter(([name]) => !parameters.includes(name));
  const empty = t('kongzhi');
  if (!read.length && !others.length) return null;
  return (
    <ArgumentsBox>
      <FieldList fields={read.map((name) => [name, isFilled(input[name]) ? input[name] : empty])} />
      {others.length > 0 && (
        <section>
          <h4>{t('gongjubuduqudecanshu')}</h4>
          <FieldList fields={others} />
        </section>
      )}
    </ArgumentsBox>
  );
}

/** Long arguments scroll, and the box says so as long as more stands below. */
function ArgumentsBox({ children }: { children: ReactNode }) {
  const { t } = useTranslation('components/agentChat');
  const box = useRef<HTMLDivElement>(null);
  const end = useRef<HTMLDivElement>(null);
  const [hasMore, setMore] = useState(false);
  useEffect(() => {
    const watch = new IntersectionObserver((seen) => setMore(!seen.at(-1)?.isIntersecting), { root: box.current });
    watch.observe(end.current!);
    return () => watch.disconnect();
  }, []);
  const scrollOn = () => box.current?.scrollBy({ top: box.current.clientHeight * 0.8, behavior: 'smooth' });
  return (
    <div className="chat-sdk-arguments" ref={box}>
      {children}
      <div ref={end} className="chat-sdk-arguments-end" />
      {hasMore && (
        <button type="button" className="chat-sdk-arguments-more" onClick={scrollOn}>
          {t('xiamianhaiyouneirong')}
        </button>
      )}
    </div>
  );
}

type Field = [name: string, value: unknown];

const filledOf = (record: PlainRecord): Field[] => Object.entries(record).filter(([, value]) => isFilled(value));

interface FieldListProps {
  fields: Field[];
  fieldTitles?: Record<string, string>;
}

function FieldList({ fields, fieldTitles = {} }: FieldListProps) {
  const { t } = useTranslation('components/agentChat');
  if (!fields.length) return null;
  return (
    <dl>
      {fields.map(([key, value]) => {
        const title = Object.hasOwn(fieldTitles, key) ? fieldTitles[key] : t(`arguments.${key}`, { defaultValue: key });
        return (
          <div key={key}>
            <dt>{title}</dt>
            <dd>
              <WholeText value={value} />
            </dd>
          </div>
        );
      })}
    </dl>
  );
}

function Text({ children: text, end }: { children: string; end?: ReactNode }) {
  const isLong = end || text.includes('\n') || text.length > 80;
  return isLong ? (
    <pre>
      {text}
      {end}
    </pre>
  ) : (
    text
  );
}

/**
 * Every character shows, also those that would hide or turn around others. It grows as the user reads on: laid out at once,
 * some megabytes would hold up the page, or end it.
 */
function WholeText({ value }: { value: unknown }) {
  const text = useMemo(() => wholeText(value), [value]);
  const [length, setLength] = useState(FIRST_PART);
  const end = useRef<HTMLSpanElement>(null);
  const isCut = length < text.length;
  useEffect(() => {
    if (!isCut) return;
    const { current } = end;
    // Also when the user has jumped over it to what stands below.
    const view = { root: current!.closest('.chat-sdk-arguments'), rootMargin: '10000000px 0px 0px' };
    const watch = new IntersectionObserver((seen) => {
      if (seen.at(-1)?.isIntersecting) setLength(length * 2);
    }, view);
    watch.observe(current!);
    return () => watch.disconnect();
  }, [isCut, length]);
  const shown = useMemo(() => showHidden(text.slice(0, length)), [text, length]);
  return <Text end={isCut && <span ref={end} />}>{shown}</Text>;
}

import { useTranslation } from 'react-i18next';
import { isRecord, type PlainRecord } from '../../../kernel/records';

const LONGEST = 4000;

export function isFilled(value: unknown): boolean {
  if (value === undefined || value === null) return false;
  if (typeof value === 'string') return value.trim() !== '';
  if (Array.isArray(value)) return value.length > 0;
  return typeof value !== 'object' || Object.keys(value).length > 0;
}

function textOf(value: unknown): string {
  const text = typeof value === 'object' ? JSON.stringify(value, null, 2) : String(value);
  return text.length > LONGEST ? `${text.slice(0, LONGEST)}…` : text;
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
    <div className="chat-sdk-arguments">
      {isRecord(rest) ? (
        <FieldList fields={rest} fieldTitles={fieldTitles} />
      ) : (
        !records.length && <pre>{textOf(value)}</pre>
      )}
      {records.map((record, index) => (
        <section key={index}>
          <h4>
            <span className="chat-sdk-record-number">{index + 1}</span>
            {t('dijitiao', { number: index + 1 })}
          </h4>
          <FieldList fields={record} fieldTitles={fieldTitles} />
        </section>
      ))}
    </div>
  );
}

function FieldList({ fields, fieldTitles = {} }: { fields: PlainRecord; fieldTitles?: Record<string, string> }) {
  const { t } = useTranslation('components/agentChat');
  const filled = Object.entries(fields).filter(([, value]) => isFilled(value));
  if (!filled.length) return null;
  return (
    <dl>
      {filled.map(([key, value]) => {
        const text = textOf(value);
        const title = Object.hasOwn(fieldTitles, key) ? fieldTitles[key] : t(`arguments.${key}`, { defaultValue: key });
        return (
          <div key={key}>
            <dt>{title}</dt>
            <dd>{text.includes('\n') || text.length > 80 ? <pre>{text}</pre> : text}</dd>
          </div>
        );
      })}
    </dl>
  );
}

import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isTooDeep, withoutDepths } from '../../../../bridge/nesting';

interface ToolSectionProps {
  title: string;
  content: unknown;
  /** The content is JSON and shown in lines. */
  isJson?: boolean;
  isError?: boolean;
  className?: string;
}

const LONG = 500;

/** What went into a tool or came out of it. */
export function ToolSection({ title, content, isJson = false, isError = false, className = '' }: ToolSectionProps) {
  const { t } = useTranslation('components/agentChat');
  const [isOpen, setOpen] = useState(true);
  const text = useMemo(() => (isJson ? indentJson(content) : textOf(content)), [content, isJson]);
  if (!text) return null;
  const isLong = text.length > LONG;
  return (
    <section className={['chat-sdk-tool-section', isError && 'error', className].filter(Boolean).join(' ')}>
      <h3>
        <button type="button" disabled={!isLong} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
          {title}
          {isLong && <span>{t(isOpen ? 'shouqi' : 'zhankai')}</span>}
        </button>
      </h3>
      <pre>{isLong && !isOpen ? `${text.slice(0, LONG)}...` : <LongText text={text} />}</pre>
    </section>
  );
}

/** Where they can, the parts end with a line. */
const PARTS = /[\s\S]{1,9999}(?:\n|$)|[\s\S]{1,10000}/gu;

/** The browser lays out only the parts in sight. */
function LongText({ text }: { text: string }) {
  return text.match(PARTS)?.map((part, index) => (
    <span key={`${index}`} style={{ containIntrinsicBlockSize: `auto ${part.split('\n').length}lh` }}>
      {part}
    </span>
  ));
}

export function textOf(content: unknown): string {
  if (content === undefined || content === null) return '';
  return typeof content === 'object' ? indented(content) : String(content);
}

/** Of some kilobytes that are nested thousands of levels deep the blanks before the lines would make hundreds of megabytes. */
const indented = (value: unknown): string =>
  isTooDeep(value) ? JSON.stringify(withoutDepths(value)) : JSON.stringify(value, null, 2);

function indentJson(content: unknown): string {
  if (typeof content !== 'string') return textOf(content);
  try {
    const value: unknown = JSON.parse(content);
    return isTooDeep(value) ? content : indented(value);
  } catch {
    return content;
  }
}

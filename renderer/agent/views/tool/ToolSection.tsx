import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';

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

/** The browser lays out only the parts in sight. */
function LongText({ text }: { text: string }) {
  return splitText(text).map((part, index) => (
    <span key={`${index}`} style={{ containIntrinsicBlockSize: `auto ${part.split('\n').length}lh` }}>
      {part}
    </span>
  ));
}

const PART = 10_000;

function splitText(text: string): string[] {
  const parts: string[] = [];
  for (let start = 0; start < text.length; start += parts.at(-1)!.length) {
    const isLast = text.length - start <= PART;
    const lineEnd = text.lastIndexOf('\n', start + PART - 1) + 1;
    parts.push(text.slice(start, isLast ? undefined : lineEnd > start ? lineEnd : start + PART));
  }
  return parts;
}

export function textOf(content: unknown): string {
  if (content === undefined || content === null) return '';
  return typeof content === 'object' ? JSON.stringify(content, null, 2) : String(content);
}

function indentJson(content: unknown): string {
  if (typeof content !== 'string') return textOf(content);
  try {
    return JSON.stringify(JSON.parse(content), null, 2);
  } catch {
    return content;
  }
}

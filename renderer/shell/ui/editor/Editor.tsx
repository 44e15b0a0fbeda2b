import { Spin } from 'antd';
import { type Ref, useEffect, useImperativeHandle, useMemo, useState } from 'react';
import { useLoading } from '../hooks/useLoading';
import { Amplifier } from './Amplifier';
import { CodeEditor } from './CodeEditor';
import { prettyJson } from './formatJson';
import { truncateContent } from './truncateContent';
import { formatInWorker } from './workerPool';

export interface EditorHandle {
  /** Shows another value in place of the present one. */
  setValue(value: unknown): void;
}

interface EditorProps {
  /** A text, or a value that is written out as JSON. */
  value?: unknown;
  language?: string;
  readOnly?: boolean;
  /** Called for what the user has changed in the enlarged view. */
  onChange?(text: string): void;
  height?: number | string;
  ref?: Ref<EditorHandle>;
}

/** Texts above this are formatted in the background. */
const LARGE_TEXT = 50_000;

/** Shows a value in little; the control at its corner opens the whole. */
export function Editor({ value, language = 'json', readOnly = true, onChange, height = 200, ref }: EditorProps) {
  const [own, setOwn] = useState<{ given: unknown; value: unknown }>();
  const shown = own && Object.is(own.given, value) ? own.value : value;
  const { text, loading } = useFormatted(shown, language);
  const excerpt = useMemo(() => truncateContent(text), [text]);
  const change = (next: unknown) => setOwn({ given: value, value: next });
  useImperativeHandle(ref, () => ({ setValue: change }));
  return (
    <div style={{ position: 'relative' }}>
      <CodeEditor value={excerpt} language={language} height={height} readOnly minimal />
      {loading && (
        <div className="yqt-editor-busy">
          <Spin />
        </div>
      )}
      <Amplifier
        value={text}
        language={language}
        readOnly={readOnly}
        onChange={(next) => {
          change(next);
          onChange?.(next);
        }}
      />
    </div>
  );
}

/** JSON with its lines set; any other value, and a text with mistakes, as it is. */
function useFormatted(value: unknown, language: string) {
  const [formatted, setFormatted] = useState<{ source: string; text: string }>();
  const { loading, start, end } = useLoading();
  const source = typeof value === 'string' && language === 'json' ? value : undefined;
  const isLarge = source !== undefined && source.length > LARGE_TEXT;
  useEffect(() => {
    if (!isLarge || source === undefined) return;
    const task = new AbortController();
    start();
    formatInWorker(source, task.signal)
      .then((text) => setFormatted({ source, text }))
      .catch(() => {}) // the text stays as it is
      .finally(() => !task.signal.aborted && end());
    return () => {
      task.abort();
      end();
    };
  }, [source, isLarge, start, end]);
  if (source === undefined) return { text: value, loading };
  if (isLarge) return { text: formatted?.source === source ? formatted.text : source, loading };
  return { text: prettyOrAsItIs(source), loading };
}

function prettyOrAsItIs(text: string): string {
  try {
    return prettyJson(text);
  } catch {
    return text;
  }
}

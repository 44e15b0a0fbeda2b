import { Button } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Json } from '../../../contracts/widget';
import { CodeEditor } from '../../../shell/ui/editor/CodeEditor';
import { useDraft } from './drafts';
import { parseJson } from './parseJson';

interface TextFieldProps {
  /** Where its draft is kept: the component and the text's name in it. */
  place: string;
  label: string;
  value: string;
  language: 'html' | 'css' | 'json';
  height?: number | string;
  /** Fails with what is wrong in the text. */
  onApply(text: string): unknown;
}

/** A text that is saved when its author has finished it. */
export function TextField({ place, label, value, language, height = 180, onApply }: TextFieldProps) {
  const { t } = useTranslation('pages/htmlBi');
  /** What its author is writing; nothing follows the page. */
  const { draft, write } = useDraft(place, value);
  const text = draft?.text ?? value;
  const [mistake, setMistake] = useState('');
  const isChanged = text !== value;
  const apply = () => {
    try {
      onApply(text);
      write(undefined);
      setMistake('');
    } catch (error) {
      setMistake(error instanceof Error ? error.message : String(error));
    }
  };
  return (
    <section
      className="yqt-html-bi-text"
      aria-label={label}
      onKeyDown={(event) => {
        if (!(event.ctrlKey || event.metaKey) || event.key.toLowerCase() !== 's') return;
        event.preventDefault();
        event.stopPropagation();
        if (isChanged) apply();
      }}
    >
      <header>
        <h3>{label}</h3>
        {isChanged && (
          <>
            <Button size="small" onClick={() => write(undefined)}>
              {t('discard')}
            </Button>
            <Button size="small" type="primary" onClick={apply}>
              {t('apply')}
            </Button>
          </>
        )}
      </header>
      <CodeEditor label={label} value={text} language={language} height={height} onChange={write} />
      {isChanged && draft?.from !== value && <p role="status">{t('changedSince')}</p>}
      {mistake && <p role="alert">{mistake}</p>}
    </section>
  );
}

interface JsonFieldProps {
  place: string;
  label: string;
  value: unknown;
  onApply(value: Json): unknown;
}

export function JsonField({ place, label, value, onApply }: JsonFieldProps) {
  return (
    <TextField
      place={place}
      label={label}
      language="json"
      value={JSON.stringify(value ?? {}, null, 2)}
      onApply={(text) => onApply(parseJson(text, label))}
    />
  );
}

/*
 * Shows a text in a code editor of fixed height, with an `Amplifier` in the head that works on the
 * same text. Both report through the same `onChange`, so the form holds the single state.
 */
import { useTranslation } from 'react-i18next';
import { Amplifier } from '../../../../shell/ui/editor/Amplifier';
import { CodeEditor } from '../../../../shell/ui/editor/CodeEditor';
import { propsOf } from '../../form/factory';
import type { FieldProps } from '../../form/types';

const HEIGHT = 258;

/** A text in a programming language, or in JSON. */
export function CodeField({ value, onChange, schema, disabled }: FieldProps) {
  const { t } = useTranslation('pages/flowForm');
  // Props win over these defaults. A JSON field gets JSON highlighting and no title; other types
  // get plain text and a general title.
  const { language = schema.type === 'json' ? 'json' : 'text', title = schema.type === 'json' ? '' : t('code') } =
    propsOf(schema);
  // Text stays exactly as typed, even if it is not valid JSON yet. An object is written out with
  // an indent of two.
  const text = typeof value === 'string' ? value : value ? JSON.stringify(value, null, 2) : '';
  return (
    <div className="yqt-flow-code">
      <div className="yqt-flow-code-head">
        <span>{String(title)}</span>
        <Amplifier value={text} language={String(language)} readOnly={Boolean(disabled)} onChange={onChange} />
      </div>
      <CodeEditor
        value={text}
        language={String(language)}
        readOnly={Boolean(disabled)}
        height={HEIGHT}
        onChange={onChange}
      />
    </div>
  );
}

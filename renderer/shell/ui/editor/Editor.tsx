import { type Ref, useImperativeHandle, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Amplifier } from './Amplifier';
import { CodeEditor } from './CodeEditor';
import { excerptOf } from './viewedText';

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

/** Shows a value in little; the control at its corner opens the whole. */
export function Editor({ value, language = 'json', readOnly = true, onChange, height = 200, ref }: EditorProps) {
  const { t } = useTranslation('components/codeEditor');
  const [own, setOwn] = useState<{ given: unknown; value: unknown }>();
  const shown = own && Object.is(own.given, value) ? own.value : value;
  const excerpt = useMemo(
    () => excerptOf(shown, language, { nothing: t('wuneirong'), tooLarge: t('neirongguoda') }),
    [shown, language, t],
  );
  const change = (next: unknown) => setOwn({ given: value, value: next });
  useImperativeHandle(ref, () => ({ setValue: change }));
  return (
    <div className="yqt-editor-excerpt">
      <CodeEditor value={excerpt} language={language} height={height} readOnly minimal />
      <Amplifier
        value={shown}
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

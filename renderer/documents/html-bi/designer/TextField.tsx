/*
 * Shows one text of the page or of a component in a code editor, with buttons to apply or discard
 * it while it is a draft. Typing goes to the draft through `useText`, and only applying takes it
 * into the page.
 */
import { Button } from 'antd';
import { useTranslation } from 'react-i18next';
import { CodeEditor } from '../../../shell/ui/editor/CodeEditor';
import { useText } from './drafts';
import { nameOf, type Place } from './texts';
import type { EditedPage } from './useEditedPage';

interface TextFieldProps {
  place: Place;
  page: EditedPage;
  height?: number | string;
}

/**
 * Names missing here, such as `props` or `query`, are edited as JSON.
 */
const LANGUAGES = { body_html: 'html', css: 'css' } as const;

/** A text that is saved when its author has finished it. */
export function TextField({ place, page, height = 180 }: TextFieldProps) {
  const { t } = useTranslation('pages/htmlBi');
  // `mistake` is shown below the editor and leaves the text as it is, so the author can correct it
  // there.
  const { label, text, write, isDraft, hasChangedSince, mistake, discard, take } = useText(place, page);
  const language = LANGUAGES[nameOf(place) as keyof typeof LANGUAGES] ?? 'json';
  return (
    <section className="yqt-html-bi-text" aria-label={label}>
      <header>
        <h3>{label}</h3>
        {isDraft && (
          <>
            <Button size="small" onClick={discard}>
              {t('discard')}
            </Button>
            <Button size="small" type="primary" onClick={take}>
              {t('apply')}
            </Button>
          </>
        )}
      </header>
      <CodeEditor label={label} value={text} language={language} height={height} onChange={write} />
      {hasChangedSince && <p role="status">{t('changedSince')}</p>}
      {mistake && <p role="alert">{mistake}</p>}
    </section>
  );
}

/*
 * Lists names with their notes under one heading, as a section that screen readers can find by its
 * label.
 */
import { SettingOutlined } from '@ant-design/icons';
import { useTranslation } from 'react-i18next';
import type { ParamNote } from './segments';

/** Tells which query parameters the agent has filled in. */
export function ParamNotesCard({ notes }: { notes: readonly ParamNote[] }) {
  const { t } = useTranslation('components/agentChat');
  // AnswerSegment hands over an empty list when its segment has no notes; without this, the
  // heading would stand over nothing.
  if (!notes.length) return null;
  return (
    <section className="chat-sdk-param-notes" aria-label={t('chaxuncanshushuoming')}>
      <header>
        <SettingOutlined aria-hidden />
        <strong>{t('chaxuncanshushuoming')}</strong>
        <span>{t('yizidongtianrucanshupeizhi')}</span>
      </header>
      <dl>
        {notes.map(({ name, note }) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd>{note}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}

import { Button } from 'antd';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { LoadingPage } from '../../shell/core/pages/LoadingPage';
import { LoadFailed } from '../../shell/ui/feedback/LoadFailed';
import { useSingleRun } from '../../shell/ui/hooks/useSingleRun';
import { useUnsavedChanges } from '../../shell/ui/hooks/useUnsavedChanges';
import { PageContainer } from '../../shell/ui/page/PageContainer';
import { HeldFields } from '../../shell/ui/saving/HeldFields';
import './settings.css';

interface SettingsPageProps {
  title: string;
  subtitle?: string;
  /** From `useLoaded`: until the settings are read there is nothing to change, and after a failure nothing to save. */
  loaded: { value: unknown; hasFailed: boolean; reload(): Promise<void> };
  /** Why they could not be read, where the page knows more. */
  failure?: string;
  canEdit: boolean;
  isChanged: boolean;
  onSave(): Promise<unknown>;
  children: ReactNode;
}

/** A page of settings that are saved together. */
export function SettingsPage(props: SettingsPageProps) {
  const { title, subtitle, loaded, failure, canEdit, isChanged, onSave, children } = props;
  const { t } = useTranslation(['pages/settings', 'common']);
  const isKnown = loaded.value !== undefined;
  const [isSaving, save] = useSingleRun(onSave);
  useUnsavedChanges(isChanged);
  const button = (
    <Button type="primary" loading={isSaving} disabled={!isChanged} onClick={() => void save()}>
      {t('common:baocun')}
    </Button>
  );
  return (
    <PageContainer title={title} subtitle={subtitle} actions={isKnown && canEdit ? button : undefined}>
      {isKnown && <HeldFields isHeld={isSaving}>{children}</HeldFields>}
      {!isKnown && !loaded.hasFailed && <LoadingPage />}
      {!isKnown && loaded.hasFailed && (
        <LoadFailed title={t('readFailed')} hint={failure ?? t('readFailedHint')} onRetry={loaded.reload} />
      )}
    </PageContainer>
  );
}

interface SectionProps {
  title: ReactNode;
  hint?: ReactNode;
  children: ReactNode;
}

/** One group of settings with its name. */
export const Section = ({ title, hint, children }: SectionProps) => (
  <section className="yqt-setting-section">
    <header>
      <h2>{title}</h2>
      {hint && <p>{hint}</p>}
    </header>
    <div>{children}</div>
  </section>
);

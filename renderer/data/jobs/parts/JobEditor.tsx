import { ArrowLeftOutlined, CheckCircleFilled, ExclamationCircleOutlined } from '@ant-design/icons';
import { Button, Form, type FormInstance, Spin } from 'antd';
import { memo, type PropsWithChildren, type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { PageContainer } from '../../../shell/ui/page/PageContainer';
import { HeldFields } from '../../../shell/ui/saving/HeldFields';
import { type Detail, DetailList } from '../../parts/DetailList';
import './jobs.css';
import '../../../shell/ui/plainButtons.css';

export interface EditorStep {
  key: string;
  title: string;
  /** One line on what is set there. */
  hint: string;
  content: ReactNode;
}

/** What a record still lacks; a hint is said, but doesn't keep from saving. */
export interface Missing {
  step: string;
  text: string;
  isHint?: boolean;
}

interface JobEditorProps<Values extends object> {
  title: ReactNode;
  facts?: ReactNode;
  actions?: ReactNode;
  form: FormInstance<Values>;
  /** Undefined while the record is read. */
  initial?: Values;
  steps: EditorStep[];
  active: string;
  onActivate(step: string): void;
  missing: Missing[];
  /** What is missing is marked as a mistake. */
  isMarked: boolean;
  summary: Detail[];
  isSaving: boolean;
  /** What is typed now would go with the page. */
  isLocked: boolean;
  onSave(): void;
  onBack(): void;
  /** Who may only look at the record can't change anything in it. */
  isReadOnly?: boolean;
  /** The record could not be read. */
  problem?: ReactNode;
}

/** A step that nobody sees is drawn anew when it shows. */
const Step = memo(
  ({ children }: PropsWithChildren<{ isActive: boolean }>) => children,
  (_before, { isActive }) => !isActive,
);

/** The page on which a job is made or changed: its steps at the left, at the right what is missing and what it will do. */
export function JobEditor<Values extends object>(props: JobEditorProps<Values>) {
  const { title, facts, actions, form, initial, steps, active, onActivate, missing, summary, problem, isReadOnly } =
    props;
  const { t } = useTranslation('common');
  const [visited, setVisited] = useState<readonly string[]>([active]);
  if (!visited.includes(active)) setVisited([...visited, active]);
  const isOpen = (step: string) => missing.some((one) => one.step === step);

  return (
    <PageContainer
      title={
        <>
          <Button type="text" icon={<ArrowLeftOutlined />} aria-label={t('job.back')} onClick={props.onBack} />
          {title}
        </>
      }
      subtitle={facts}
      actions={
        <>
          {actions}
          {!isReadOnly && (
            <Button type="primary" loading={props.isSaving} disabled={!initial} onClick={props.onSave}>
              {t('baocun')}
            </Button>
          )}
        </>
      }
    >
      {problem ?? (!initial && <Spin className="yqt-data-spin" />)}
      {initial && (
        <Form
          form={form}
          disabled={isReadOnly}
          initialValues={initial}
          layout="vertical"
          className="yqt-job yqt-plain-buttons"
        >
          <nav aria-label={t('job.steps')}>
            {steps.map(({ key, title: name, hint }, place) => (
              <button
                key={key}
                type="button"
                aria-current={key === active ? 'step' : undefined}
                onClick={() => onActivate(key)}
              >
                <span className="yqt-job-mark" data-done={!isOpen(key) || undefined}>
                  {isOpen(key) ? place + 1 : <CheckCircleFilled aria-label={t('job.done')} />}
                </span>
                <span>
                  <strong>{name}</strong>
                  <small>{hint}</small>
                </span>
              </button>
            ))}
          </nav>
          <HeldFields isHeld={props.isLocked}>
            <div className="yqt-job-content">
              {steps
                .filter(({ key }) => visited.includes(key))
                .map(({ key, content }) => (
                  // What was typed there stays, and so does a preview.
                  <div key={key} hidden={key !== active}>
                    <Step isActive={key === active}>{content}</Step>
                  </div>
                ))}
            </div>
          </HeldFields>
          <aside>
            {!isReadOnly && (
              <>
                <h3>{t('job.checks')}</h3>
                <ul data-marked={props.isMarked || undefined}>
                  {missing.map(({ step, text, isHint }) => (
                    <li key={step + text}>
                      <button type="button" data-hint={isHint} onClick={() => onActivate(step)}>
                        <ExclamationCircleOutlined />
                        {text}
                      </button>
                    </li>
                  ))}
                  {missing.every(({ isHint }) => isHint) && (
                    <li>
                      <CheckCircleFilled />
                      {t('job.complete')}
                    </li>
                  )}
                </ul>
              </>
            )}
            <DetailList title={t('job.summary')} items={summary} />
          </aside>
        </Form>
      )}
    </PageContainer>
  );
}

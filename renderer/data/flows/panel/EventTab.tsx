/*
 * Lists the actions of an application and saves the one that is clicked into the step. The
 * application is the one passed in, else the step's own, and its key decides which list is read. A
 * click runs choose, which either hands the step on unchanged or saves it through the session,
 * drops its draft and hands on what was saved. The search only filters the list that is already
 * loaded.
 */
import { SearchOutlined } from '@ant-design/icons';
import { Button, Empty, Input, Spin } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FlowStep } from '../../../contracts/flow';
import type { Id } from '../../../contracts/widget';
import { getActionsimplelist } from '../../../services/action';
import type { IntegrationApp } from '../../../shell/core/applications';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { StepIcon } from '../canvas/StepFace';
import { useFlowSession, useFlowView } from '../designer/useFlow';

interface Action {
  key: string;
  label: string;
  description?: string;
}

interface EventTabProps {
  step: FlowStep;
  app?: IntegrationApp;
  /** The application was chosen just now, and the server doesn't know it yet. */
  isNewApp: boolean;
  onSaved(step: FlowStep): void;
}

/** Chooses what a step does with its application. */
export function EventTab({ step, app, isNewApp, onSaved }: EventTabProps) {
  const { t } = useTranslation('pages/flows');
  const session = useFlowSession();
  // Passed on as is_trigger: just the first node of the flow asks for triggers.
  const isFirst = useFlowView(({ flow }) => flow?.nodes[0]?.id === step.id);
  const api = app?.key ?? step.api;
  const { value, hasFailed, reload } = useLoaded(api, (key: Id) =>
    getActionsimplelist<Action[] | { results: Action[] }>({ is_trigger: isFirst, api: String(key) }),
  );
  const [search, setSearch] = useState('');
  const [saving, setSaving] = useState<string>();
  // The answer is either a bare array or an object with the array in results. Until it has come
  // this stays undefined, which shows the spinner; an empty array shows the empty notice instead.
  const actions = Array.isArray(value) ? value : value?.results;
  const shown = actions?.filter(({ label, description }) => `${label} ${description}`.includes(search.trim()));

  async function choose({ key, label }: Action) {
    // The buttons stay enabled during a save, so a second click has to be turned away here.
    if (saving) return;
    // The action that the step already has needs no save. With a new application the same key
    // still has to be saved, because it then belongs to another api.
    if (!isNewApp && key === step.action) return onSaved(step);
    setSaving(key);
    const ownApp = isNewApp && app ? { image: app.image, label: app.label } : step.action_info?.api;
    // With a new application the old meta is left out, as spreading false adds nothing, and auth
    // is set to null, since the account belonged to the application before. Otherwise meta is
    // kept, and its step becomes 2 because that entry comes after the spread.
    const saved = await session.save(step, {
      api,
      action: key,
      action_info: { api: ownApp, action: { label } },
      meta: { ...(!isNewApp && step.meta), step: 2 },
      ...(isNewApp && { auth: null }),
    });
    setSaving(undefined);
    // When nothing was saved the draft is kept and the tab stays, so another choice can be made.
    if (!saved) return;
    session.dropDraft(step.id); // what was typed belonged to other fields
    onSaved(saved);
  }

  return (
    <div className="yqt-flow-choice yqt-plain-buttons">
      <header>
        <StepIcon step={{ api, action_info: { api: app ?? step.action_info?.api } }} />
        {app?.label ?? step.action_info?.api?.label}
        {app?.help_url && (
          <Button type="link" href={app.help_url} target="_blank" rel="noreferrer">
            {t('help')}
          </Button>
        )}
      </header>
      <Input
        allowClear
        prefix={<SearchOutlined />}
        placeholder={t('searchActions')}
        aria-label={t('searchActions')}
        value={search}
        onChange={({ target }) => setSearch(target.value)}
      />
      {!actions && !hasFailed && <Spin className="yqt-flow-wait" />}
      {hasFailed && <LoadFailed title={t('common:table.loadFailed')} onRetry={reload} />}
      {shown?.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('noActions')} />}
      <ul>
        {shown?.map((action) => (
          <li key={action.key}>
            <button
              type="button"
              aria-pressed={!isNewApp && action.key === step.action}
              onClick={() => void choose(action)}
            >
              <span>
                {action.label}
                {action.description && <small>{action.description}</small>}
              </span>
              {saving === action.key && <Spin size="small" />}
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
}

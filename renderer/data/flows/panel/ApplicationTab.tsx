/*
 * Shows the applications in a searchable list and keeps the chosen one as a draft of the step. The
 * list is read once as a whole and filtered in the browser. Choosing an entry reads its details
 * before the draft is written, and onChosen follows only after that. Going back to the application
 * the step was saved with just removes the draft.
 */
import { SearchOutlined } from '@ant-design/icons';
import { Empty, Input, Spin } from 'antd';
import { useDeferredValue, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FlowStep } from '../../../contracts/flow';
import { getAppByKey, getAppList, type IntegrationApp } from '../../../shell/core/applications';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { splitKey } from '../accounts/accountForm';
import { StepIcon } from '../canvas/StepFace';
import { useFlowSession } from '../designer/useFlow';

/**
 * Asks for a single page large enough for the search to work on the list without further requests.
 */
const readApps = async () => (await getAppList({ p: 1, count: 10_000 })).results;

interface ApplicationTabProps {
  step: FlowStep;
  /** Key of the application that the step has, or that was chosen for it. */
  current: string;
  /**
   * Called after the draft has changed, so the parent can rely on the session's new state.
   */
  onChosen(): void;
}

/** Chooses the application that a step works with. The choice reaches the server with that of an action. */
export function ApplicationTab({ step, current, onChosen }: ApplicationTabProps) {
  const { t } = useTranslation('pages/flows');
  const session = useFlowSession();
  const { value: apps, hasFailed, reload } = useLoaded('apps', readApps);
  const [search, setSearch] = useState('');
  // Key of the entry whose details are being read; it blocks other choices and places the spinner.
  const [reading, setReading] = useState<string>();
  // Deferred, so typing stays fluent while a long list is filtered a little later. A blank search
  // matches every application.
  const wanted = useDeferredValue(search.trim().toLowerCase());
  // Stays undefined until the applications are there, which keeps the "nothing found" notice from
  // showing during loading.
  const shown = useMemo(
    () => apps?.filter(({ key, label }) => `${label} ${key}`.toLowerCase().includes(wanted)),
    [apps, wanted],
  );

  async function choose(entry: IntegrationApp) {
    if (reading || entry.key === current) return;
    // Reached when another application was drafted, so `current` differs from step.api, and the
    // user returns to the saved one.
    if (entry.key === step.api) {
      session.keepDraft(step.id, { app: undefined }); // as it was, with its action and its account
      return onChosen();
    }
    setReading(entry.key);
    try {
      const { api, version } = splitKey(entry.key);
      const app = await getAppByKey(api, version);
      // Key, label and image of the list entry win over those in the details, so the draft carries
      // the same key that the list compares with `current`.
      session.keepDraft(step.id, { app: { ...app, key: entry.key, label: entry.label, image: entry.image } });
      onChosen();
    } catch {
      // the HTTP client has told the user why; the old choice stays
    } finally {
      // Runs after a failure too, so the list can be used again.
      setReading(undefined);
    }
  }

  return (
    <div className="yqt-flow-choice yqt-plain-buttons">
      <Input
        allowClear
        prefix={<SearchOutlined />}
        placeholder={t('searchApps')}
        aria-label={t('searchApps')}
        value={search}
        onChange={({ target }) => setSearch(target.value)}
      />
      {!apps && !hasFailed && <Spin className="yqt-flow-wait" />}
      {hasFailed && <LoadFailed title={t('common:table.loadFailed')} onRetry={reload} />}
      {shown?.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('nothingFound')} />}
      <ul>
        {shown?.map((app) => (
          <li key={app.key}>
            <button type="button" aria-pressed={app.key === current} onClick={() => void choose(app)}>
              <StepIcon step={{ api: app.key, action_info: { api: app } }} />
              <span>{app.label || app.key}</span>
              {reading === app.key && <Spin size="small" />}
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
}

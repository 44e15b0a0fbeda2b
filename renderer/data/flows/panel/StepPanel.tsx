/*
 * Shows a hint while no step is selected, and otherwise the tabs that set the selected step up.
 * SetUp reads the step by its id and then the step's application, and nextTab works out from both
 * where something is left to do. A tab that the user has opened takes precedence until a choice or
 * a save clears it. Saved steps come back from the tabs and replace the loaded one, so the next
 * tab follows from the new state.
 */
import { Empty, Spin } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FlowStep } from '../../../contracts/flow';
import type { Id } from '../../../contracts/widget';
import { getNodeById } from '../../../services/flowNode';
import { getAppByKey, type IntegrationApp } from '../../../shell/core/applications';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { StepBar } from '../../../shell/ui/form/StepBar';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { splitKey } from '../accounts/accountForm';
import { useFlowView } from '../designer/useFlow';
import { hasAction, isBranch, isLoop } from '../steps';
import { AccountTab } from './AccountTab';
import { ApplicationTab } from './ApplicationTab';
import { ConfigTab } from './ConfigTab';
import { EventTab } from './EventTab';
import './panel.css';

/**
 * In the order of setting up; the step bar takes its positions from it. A branch gets just the
 * last entry, so config has to stay at the end.
 */
const TABS = ['app', 'event', 'account', 'config'] as const;
type Tab = (typeof TABS)[number];

const readApp = (key: Id) => {
  const { api, version } = splitKey(String(key));
  return getAppByKey(api, version);
};

/** Beside the canvas: how the selected step is set up and tried. */
export function StepPanel() {
  const { t } = useTranslation('pages/flows');
  const selected = useFlowView((view) => view.selected);
  const isEmpty = useFlowView(({ flow }) => flow?.nodes.length === 0);
  if (selected === undefined)
    return <Empty className="yqt-flow-wait" description={t(isEmpty ? 'firstStep' : 'noStep')} />;
  // The key gives every selected step its own SetUp, so a tab opened for one step isn't still open
  // for the next.
  return <SetUp key={selected} id={selected} />;
}

function SetUp({ id }: { id: number }) {
  const { t } = useTranslation('pages/flows');
  const { value: step, hasFailed, reload, update } = useLoaded(id, readStep);
  const chosenApp = useFlowView(({ drafts }) => drafts[id]?.app);
  // A step that isn't read yet counts as a block too, so the next line doesn't touch step.api
  // before there is a step.
  const isBlock = !step || isLoop(step) || isBranch(step);
  const stored = useLoaded(isBlock || !step.api ? undefined : step.api, readApp);
  /** The tab that the user has opened; else the one where something is left to do. */
  const [opened, setOpened] = useState<Tab>();

  if (hasFailed) return <LoadFailed onRetry={reload} />;
  // The application is waited for as well: without it nextTab would skip the account and lead to
  // config. A failed read also ends the waiting, and the step is then shown without it.
  const isKnown = step && (isBlock || !step.api || stored.value || stored.hasFailed);
  if (!isKnown) return <Spin className="yqt-flow-wait" />;

  const app = chosenApp ?? stored.value;
  const next = nextTab(step, app, Boolean(chosenApp));
  const tab = opened ?? next;
  const tabs = isBranch(step) ? TABS.slice(-1) : TABS;
  const isOff = (key: Tab) => (key === 'app' && isLoop(step)) || (key === 'account' && !app?.authentication);

  // Clearing the opened tab lets nextTab lead on. EventTab drops the draft before it calls this; a
  // chosen application left in there would keep leading back to event. The config tab only updates
  // the step, so an opened tab stays open after a test.
  function takeOver(saved: FlowStep) {
    update(() => saved);
    setOpened(undefined);
  }
  return (
    <section className="yqt-flow-setup" aria-label={t('setUp')}>
      <StepBar
        steps={tabs.map((key) => ({ key, title: t(`tabs.${key}`), disabled: isOff(key) }))}
        current={tabs.indexOf(tab)}
        reached={tabs.indexOf(next)}
        failed={[]}
        onChange={(key) => setOpened(key as Tab)}
      />
      {tab === 'app' && (
        <ApplicationTab step={step} current={app?.key ?? step.api} onChosen={() => setOpened(undefined)} />
      )}
      {tab === 'event' && <EventTab step={step} app={app} isNewApp={Boolean(chosenApp)} onSaved={takeOver} />}
      {tab === 'account' && app && <AccountTab step={step} app={app} onSaved={takeOver} />}
      {tab === 'config' && <ConfigTab step={step} onSaved={(saved) => update(() => saved)} />}
    </section>
  );
}

const readStep = (id: Id) => getNodeById(id);

/**
 * The first condition that holds decides. A step with an api, an action and auth_id null gets
 * account if its application has authentication; with auth_id 0 it would get config, since just
 * null and undefined count as no account.
 */
function nextTab(step: FlowStep, app: IntegrationApp | undefined, isNewApp: boolean): Tab {
  if (isBranch(step)) return 'config';
  if (isNewApp) return 'event';
  if (!step.api) return 'app';
  if (!hasAction(step)) return 'event';
  const hasAccount = step.auth_id !== null && step.auth_id !== undefined;
  return app?.authentication && !hasAccount ? 'account' : 'config';
}

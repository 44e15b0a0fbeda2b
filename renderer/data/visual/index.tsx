/*
 * Lets the user name a table, choose its source sheet, arrange steps and see the rows after them.
 * useVisualTable holds the state; the step list, the panel, the preview and the dialog read from
 * it and report back through its actions. A save first looks for anything that blocks it, then
 * turns the state into a config. A new table is created at once, while an existing one goes
 * through keep, which joins the edits with what the server holds by then. After a success the page
 * stays locked and moves on to the data centre.
 */
import { Alert, Button, Empty, Input, Spin, Splitter } from 'antd';
import { useDeferredValue, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate, useParams, useSearchParams } from 'react-router';
import type { DataAssetTable, VisualGroup, VisualNode } from '../../contracts/data';
import { joinLists, joinRecords, joinValues } from '../../kernel/join';
import { createVisualDataAssetTable, updateVisualDataAssetTable } from '../../services/dataProcessing';
import { getColmunById } from '../../services/datasheet';
import { failureText } from '../../shell/core/failures';
import { SheetSelect } from '../../shell/ui/data/SheetSelect';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRun } from '../../shell/ui/hooks/useSingleRun';
import { useUnsavedChanges } from '../../shell/ui/hooks/useUnsavedChanges';
import { EditorShell } from '../../shell/ui/layout/EditorShell';
import { HeldFields } from '../../shell/ui/saving/HeldFields';
import { saveChanges } from '../../shell/ui/saving/saveChanges';
import { forgetAnswers } from '../sheets/preview/previewCache';
import { RowsTable } from '../sheets/preview/RowsTable';
import { validateVisualNode } from './analysis';
import { useDiagnosticText } from './diagnosticText';
import { OwnTableContext } from './kinds/controls';
import { useOutline } from './outline';
import { StepList } from './StepList';
import { StepDialog, StepPanel } from './StepPanel';
import { firstPending, indexOf, inputFields, loadState, markInvalid, toConfig } from './state';
import { useStepLabel } from './stepLabel';
import { useVisualTable } from './useVisualTable';
import './visual.css';

type Config = DataAssetTable['visual_config'];

/** What two people may change at once. */
interface TableParts {
  name: string;
  /**
   * Source and steps form one part because the steps refer to the columns of that source; a new
   * name can be joined apart from them.
   */
  steps: Pick<DataAssetTable, 'processing_source' | 'visual_config'>;
}

/**
 * The stored config goes through loadState and toConfig, ending in the same form as the config
 * that a save builds from the page's state, so the two can be compared.
 */
const partsOf = (record: DataAssetTable): TableParts => ({
  name: record.name,
  steps: { processing_source: record.processing_source, visual_config: toConfig(loadState(record, undefined)) },
});

/**
 * Groups are paired by id, and the node_ids of a pair are joined value by value instead of one
 * list replacing the other.
 */
const joinGroups = joinLists<VisualGroup>({
  keyOf: ({ id }) => id,
  join: joinRecords<VisualGroup>({ members: { node_ids: joinValues } }),
});

const DATA_CENTRE = '/dataspace/data-center/enterprise-data';

/** Builds a data sheet out of another one, step by step, each with its result. */
export default function VisualDataTablePage() {
  const { id } = useParams();
  const [query] = useSearchParams();
  const source = query.get('source') ?? undefined;
  // Another id or source mounts a fresh editor, so no edits carry over from one table to the next.
  // For a new table from sheet 42 the key is "undefined 42". The folder is left out: a change of
  // it alone keeps the edits.
  return <VisualTable key={`${id} ${source}`} id={id} source={source} folder={query.get('folder') ?? undefined} />;
}

function VisualTable({ id, source, folder }: { id?: string; source?: string; folder?: string }) {
  const { t } = useTranslation(['pages/visualTable', 'common']);
  const message = useMessage();
  const navigate = useNavigate();
  const textOf = useDiagnosticText();
  const labelOf = useStepLabel();
  const table = useVisualTable({ id, source, folder });
  const { record, state, name, isDirty, loading, preview, isPreviewing, dialogId, actions } = table;
  // The cancel button goes through leave, which guards unsaved edits; a finished save calls
  // release before it navigates.
  const { leave, release } = useUnsavedChanges(isDirty, {
    ...{ title: t('unsaved.title'), content: t('unsaved.content') },
    ...{ okText: t('unsaved.leave'), cancelText: t('unsaved.stay') },
  });

  /** What stops a save; the step in question becomes active. */
  function problem(): string | undefined {
    // Asks for the state at the time of the call instead of using the one from the last render.
    const current = actions.state();
    // The checks run from name to source to pending steps to settings, and the first hit ends
    // them. A name of spaces counts as empty, as the save trims it.
    if (!name.trim()) return t('nameRequired');
    if (!current.source) return t('sourceRequired');
    // Comes before the settings are checked: a step with changes that were not applied has to be
    // settled first.
    const pending = firstPending(current);
    if (pending) {
      actions.update((latest) => ({ ...latest, activeId: pending.id }), { isOwn: false });
      return t(pending.status === 'idle' ? 'pending.idle' : 'pending.stale');
    }
    // Goes in table order, so the earliest step at fault is reported. Steps that are switched off
    // are checked too.
    for (const [place, step] of current.steps.entries()) {
      // Leaves out the search for missing fields; what the step's kind demands of its settings
      // still counts.
      const { valid, diagnostics } = validateVisualNode(step, inputFields(current, place), {
        validateFieldReferences: false,
      });
      // A step that the server has refused stays refused until it is applied again.
      const found = valid && step.status === 'error' ? step.diagnostics : diagnostics;
      // A valid step passes unless its status is error. In that case the diagnostics it already
      // has are shown again, or a general text if there are none.
      if (valid && step.status !== 'error') continue;
      actions.update((latest) => markInvalid(latest, step.id, found), { isOwn: false });
      return found[0] ? textOf(found[0]) : t('incomplete');
    }
    return undefined;
  }

  /** The server takes the table whole: what was left alone here is sent as it is there now. */
  async function keep(record: DataAssetTable, value: TableParts): Promise<boolean> {
    // Steps are paired by id and their order matters, because each one works on the result of
    // those before it.
    const nodes = joinLists<VisualNode>({ keyOf: (node) => node.id, nameOf: labelOf, isOrdered: true });
    // Starts as the loaded record and is replaced by each read, so that write can fill in the
    // parts that were not changed here.
    let latest = partsOf(record);
    const saved = await saveChanges<TableParts, DataAssetTable>({
      record: `sheet ${record.id}`,
      known: latest,
      value,
      async read() {
        const table = await getColmunById(record.id, { skipErrorMessage: true });
        latest = partsOf(table);
        return table;
      },
      partsOf,
      write(changes) {
        // If changes holds just the name, the source and steps come from the latest read, which
        // keeps another person's work on them.
        const { name: ownName, steps } = { ...latest, ...changes };
        return updateVisualDataAssetTable({ id: record.id, params: { name: ownName, ...steps } });
      },
      nameOf: { name: t('tableName'), steps: t('stepList') },
      join: {
        steps: joinRecords<TableParts['steps']>({
          members: { visual_config: joinRecords<Config>({ members: { nodes, groups: joinGroups } }) },
        }),
      },
      mayCollide: true,
      always: true, // the source may have other columns now
    });
    // Undefined means that nothing was saved; the caller then stops and the page stays open with
    // its edits.
    return saved !== undefined;
  }

  /** The page that shows the table may take a moment to come. */
  const [isDone, setDone] = useState(false);
  const [isSaving, save] = useSingleRun(async () => {
    // While the next page is loading, a second click on a new table would create it twice, since
    // there is still no record.
    if (isDone) return;
    const reason = problem();
    if (reason) return void message.warning(reason);
    const current = actions.state();
    const steps = { processing_source: current.source?.id, visual_config: toConfig(current) };
    const value = { name: name.trim(), steps };
    // An existing table keeps its id from the route; for a new one this is replaced by the id that
    // the server returns.
    let node = String(id);
    try {
      if (!record) node = String((await createVisualDataAssetTable({ name: value.name, ...steps, folder })).id);
      else if (!(await keep(record, value))) return;
    } catch (failure) {
      // The page is not marked as done here, so the user can try again with the edits intact.
      return void message.error(await failureText(failure, t('saveFailed')));
    }
    // Cached rows of this table came from the old steps. A new table has no id yet, so there is
    // nothing to forget.
    if (id !== undefined) forgetAnswers(id);
    setDone(true);
    // Has to come before navigate, or the guard for unsaved edits would stand in the way of the
    // page's own departure.
    release();
    actions.saved();
    message.success(t(id === undefined ? 'created' : 'updated'));
    // A table with id 17 ends up as node=17 in the address.
    void navigate(`${DATA_CENTRE}?${new URLSearchParams({ node })}`);
  });

  const outline = useDeferredValue(useOutline(state.steps)); // typing comes before a hundred cards
  const { source: sheet } = state;
  // Keeping the element while the sheet is the same spares the select a render on each keystroke
  // elsewhere on the page.
  const sourceSelect = useMemo(
    () => (
      <SheetSelect
        aria-label={t('source')}
        placeholder={t('chooseSource')}
        allowClear={false}
        value={sheet?.id}
        name={sheet?.name}
        onChange={(chosen) => {
          // Picking the current sheet again must not load the source anew.
          if (chosen === undefined || chosen === sheet?.id) return;
          // The id from the route is a string, so the choice is turned into one before comparing:
          // 12 and "12" are the same table.
          if (String(chosen) === id) message.warning(t('notItself'));
          else void actions.chooseSource(chosen);
        }}
      />
    ),
    [sheet, id, t, message, actions],
  );

  // The early returns stand below the hooks, which React needs to run in the same order on each
  // render.
  if (loading === 'busy') return <Spin className="yqt-data-spin" />;
  if (loading !== 'done') {
    return (
      <Alert
        className="yqt-visual-failure"
        type="error"
        showIcon
        title={loading.error}
        action={<Button onClick={() => void actions.load()}>{t('retry')}</Button>}
      />
    );
  }
  // An id that matches no step gives undefined here, and the empty notice takes the panel's place.
  const active = state.steps[indexOf(state, state.activeId)];
  const shownStep = indexOf(state, preview?.until ?? undefined);
  // A preview whose until is null shows the source itself. Otherwise the place is counted from
  // one, so index 0 reads as step 1; if the step is gone, there is no caption.
  const shownText = preview?.until === null ? t('source') : shownStep >= 0 && t('afterStep', { step: shownStep + 1 });
  return (
    <OwnTableContext value={id}>
      <EditorShell
        className="yqt-visual"
        title={t(id === undefined ? 'newTable' : 'editTable')}
        actions={<Button onClick={() => void leave(() => navigate(-1))}>{t('common:quxiao')}</Button>}
        save={{ isBusy: isSaving, run: save }}
      >
        <HeldFields isHeld={isSaving || isDone}>
          <Splitter>
            <Splitter.Panel defaultSize={320} min={260} max="45%">
              <div className="yqt-visual-side">
                <Input
                  aria-label={t('tableName')}
                  placeholder={t('tableName')}
                  maxLength={100}
                  value={name}
                  onChange={({ target }) => actions.setName(target.value)}
                />
                {sourceSelect}
                {(state.source || state.steps.length > 0) && (
                  <StepList steps={outline} groups={state.groups} activeId={state.activeId} actions={actions} />
                )}
              </div>
            </Splitter.Panel>
            <Splitter.Panel>
              <Splitter orientation="vertical">
                <Splitter.Panel defaultSize="50%" min={120}>
                  {active ? (
                    <StepPanel key={active.id} table={table} step={active} />
                  ) : (
                    <Empty
                      className="yqt-rows-empty yqt-visual-panel"
                      image={Empty.PRESENTED_IMAGE_SIMPLE}
                      description={t(state.source ? 'noSteps' : 'chooseSource')}
                    />
                  )}
                </Splitter.Panel>
                <Splitter.Panel min={120}>
                  <div className="yqt-visual-preview">
                    <h3>
                      {t('preview')} {shownText && <small>{shownText}</small>}
                    </h3>
                    <RowsTable
                      answer={preview?.answer}
                      isLoading={isPreviewing}
                      width={150}
                      emptyText={t('previewEmpty')}
                    />
                  </div>
                </Splitter.Panel>
              </Splitter>
            </Splitter.Panel>
          </Splitter>
        </HeldFields>
        <StepDialog table={table} step={state.steps[indexOf(state, dialogId)]} />
      </EditorShell>
    </OwnTableContext>
  );
}

/*
 * Shows the settings of one step, either in the panel beside the preview or in a modal dialog.
 * Both look up the step's kind and give its form the config, the columns that reach the step and,
 * through StepInputContext, the values found in those columns. The panel passes each edit straight
 * to the table's actions and leaves running the step to its footer. The dialog keeps edits in a
 * draft of its own and hands them over on OK. Kinds marked inDialog get a short summary in the
 * panel, with a button that opens the dialog.
 */
import { Alert, Button } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DatasheetColumn, Diagnostic } from '../../contracts/data';
import type { Json } from '../../contracts/widget';
import { getUniqueFieldValues, normalizeRows } from '../../kernel/processing/values';
import { AGGREGATIONS } from '../../kernel/stepFormula';
import { listText } from '../../shell/core/translations';
import { BasicModal } from '../../shell/ui/dialog/BasicModal';
import { useSingleRun } from '../../shell/ui/hooks/useSingleRun';
import { useDiagnosticText } from './diagnosticText';
import { stepKind } from './kinds';
import { type StepInput, StepInputContext } from './kinds/kind';
import type { Step } from './state';
import { useStepLabel } from './stepLabel';
import type { useVisualTable } from './useVisualTable';

type Table = ReturnType<typeof useVisualTable>;

/** The values that reach a step, for its form: from the shown rows when they are its input. */
function useStepInput({ preview, inputOf, actions }: Table, stepId: string): StepInput {
  // The object stays the same while the preview and the step do, so readers of the context are not
  // rendered again for each edit.
  return useMemo(() => {
    // The preview may show the result of another step; its rows count as input only if they stop
    // exactly where this step begins.
    const isInput = preview?.until === inputOf(stepId);
    // Without the right rows there is nothing to draw values from, until a form calls request.
    const rows = isInput ? normalizeRows(preview.answer) : [];
    return {
      valuesOf: (field) => getUniqueFieldValues(rows, field).map(({ value }) => value),
      // Asks for the input rows unless they are already shown, so a form may call this repeatedly.
      request: () => void (isInput || actions.requestInput(stepId)),
    };
  }, [preview, stepId]);
}

/** The settings of the active step. */
export function StepPanel({ table, step }: { table: Table; step: Step }) {
  const { t } = useTranslation('pages/visualTable');
  const { actions, fieldsAt } = table;
  // A type that is not known gives undefined: the panel then shows the diagnostics and a notice,
  // with neither form nor footer.
  const kind = stepKind(step.type);
  const input = useStepInput(table, step.id);
  // The flag drives the spinner of the apply button while the step runs.
  const [isApplying, apply] = useSingleRun(() => actions.apply(step.id));
  const fields = fieldsAt(step.id) as DatasheetColumn[];
  return (
    <section className="yqt-visual-panel">
      <Diagnostics list={step.diagnostics} />
      {!kind && <p>{t('unknownStep')}</p>}
      {kind?.inDialog && <Summary step={step} onEdit={() => actions.openDialog(step.id)} />}
      {kind && !kind.inDialog && (
        <StepInputContext value={input}>
          <kind.Fields
            key={step.id}
            config={step.config}
            fields={fields}
            onChange={(config) => actions.change(step.id, config)}
          />
        </StepInputContext>
      )}
      {/* A dialog applies its own settings, but not another name, nor what changed before the step. */}
      {kind && (!kind.inDialog || step.status !== 'applied') && (
        <footer>
          <span>{t(`panelStatus.${step.status}`)}</span>
          <Button type="text" disabled={step.status !== 'idle'} onClick={() => actions.discard(step.id)}>
            {t('discard')}
          </Button>
          <Button type="primary" loading={isApplying} onClick={() => void apply()}>
            {t('apply')}
          </Button>
        </footer>
      )}
    </section>
  );
}

function Diagnostics({ list }: { list: readonly Diagnostic[] }) {
  const { t } = useTranslation('pages/visualTable');
  const textOf = useDiagnosticText();
  // An empty list draws no alert, so callers pass their diagnostics without a check.
  if (!list.length) return null;
  return (
    <Alert
      type="error"
      title={list.map((diagnostic, place) => (
        <p key={place}>
          {textOf(diagnostic)}
          {Boolean(diagnostic.fields?.length) && (
            <small>{t('problemFields', { names: listText(diagnostic.fields) })}</small>
          )}
        </p>
      ))}
    />
  );
}

/** What a step that is edited in a dialog does, in a line. */
function Summary({ step, onEdit }: { step: Step; onEdit(): void }) {
  const { t } = useTranslation('pages/visualTable');
  const labelOf = useStepLabel();
  // The config is loose JSON, so each value may be absent. The key function is a reserved word and
  // needs another name here.
  const { name, expression, field, function: code } = step.config as Record<string, string | undefined>;
  const line = () => {
    if (step.type === 'formula_column') return expression || t('summary.noFormula');
    if (step.type !== 'aggregate_column') return t('summary.dialog');
    // A missing or unknown code falls back to sum, which keeps the translation key valid. With
    // field price and no function, the line reads price, a dot and the label of sum.
    const known = AGGREGATIONS.find(({ value }) => value === code)?.value ?? 'sum';
    return `${field || t('summary.noField')} · ${t(`aggregations.${known}`)}`;
  };
  return (
    <div className="yqt-visual-summary">
      <small>{t('summary.title')}</small>
      <strong>{name || labelOf({ type: step.type })}</strong>
      <code>{line()}</code>
      <Button type="primary" onClick={onEdit}>
        {t('summary.edit')}
      </Button>
    </div>
  );
}

/** Edits a step that adds a column. Nothing counts before OK. */
export function StepDialog({ table, step }: { table: Table; step: Step | undefined }) {
  const labelOf = useStepLabel();
  const { actions } = table;
  const isFormula = step?.type === 'formula_column';
  // The draft carries the id of its step, because this component stays mounted while the dialog
  // closes and opens for other steps.
  const [draft, setDraft] = useState<{ id: string; config: Json }>();
  // A draft for step a is ignored when step b is open, and b starts from its stored config.
  // Without a step this is undefined and no form is drawn.
  const config = step && (draft?.id === step.id ? draft.config : step.config);
  return (
    <BasicModal
      open={Boolean(step)}
      title={step && labelOf({ type: step.type })}
      width={isFormula ? 'min(920px, calc(100vw - 48px))' : 600}
      keyboard={false} // Escape also closes the list of a select or of the formula's words
      onCancel={() => {
        // Without this, opening the same step again would bring back the cancelled edits, since
        // the id would still match.
        setDraft(undefined);
        actions.cancelDialog();
      }}
      onOk={async () => {
        // The draft goes only once the settings are accepted; after a refusal the user's edits are
        // still there.
        if (config && (await actions.confirmDialog(config))) setDraft(undefined);
      }}
    >
      {step && config && (
        <DialogFields
          table={table}
          step={step}
          config={config}
          onChange={(next) => setDraft({ id: step.id, config: next })}
        />
      )}
    </BasicModal>
  );
}

interface DialogFieldsProps {
  table: Table;
  step: Step;
  config: Json;
  /**
   * Takes the whole new config, not just the part that changed.
   */
  onChange(config: Json): void;
}

/**
 * A component of its own, so that the hook for the input runs only when there is a step; the
 * dialog itself is also rendered without one.
 */
function DialogFields({ table, step, config, onChange }: DialogFieldsProps) {
  const input = useStepInput(table, step.id);
  const Fields = stepKind(step.type)?.Fields;
  return (
    <div className="yqt-visual-dialog">
      <Diagnostics list={step.diagnostics} />
      <StepInputContext value={input}>
        {Fields && <Fields config={config} fields={table.fieldsAt(step.id) as DatasheetColumn[]} onChange={onChange} />}
      </StepInputContext>
    </div>
  );
}

/*
 * Shows the settings of one processing step in the panel for its type and lets the user confirm
 * them. Edits leave the panel through `onChange` and come back in `node`; nothing is held here.
 * Confirming checks the settings against the incoming fields before `onConfirm` is called. Once
 * the step counts as submitted, it is tried on the incoming rows, and the warnings of that run
 * appear above the panel.
 */
import { Alert, Button } from 'antd';
import { type ComponentType, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { DatasheetColumn } from '../../contracts/data';
import type { Json } from '../../contracts/widget';
import { executePipeline, processKind } from '../../kernel/processing/pipeline';
import type { PipelineNode, ProcessCode, Row } from '../../kernel/processing/records';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { CastPanel } from './panels/CastPanel';
import { ExpandPanel } from './panels/ExpandPanel';
import { OrderPanel, SelectPanel } from './panels/fieldPanels';
import { SelfLoopPanel } from './panels/SelfLoopPanel';
import { useProblemText } from './problemText';

export interface NodePanelProps {
  node: PipelineNode;
  /** What reaches the step. */
  rows: Row[];
  /**
   * The columns of those rows; the settings are checked against them.
   */
  fields: DatasheetColumn[];
  isSample: boolean;
  onChange(config: Json): void;
}

const PANELS: Readonly<Record<ProcessCode, ComponentType<NodePanelProps>>> = {
  select_fields: SelectPanel,
  order_fields: OrderPanel,
  cast_fields: CastPanel,
  expand_columns: ExpandPanel,
  self_loop: SelfLoopPanel,
};

interface FineNodeEditorProps extends NodePanelProps {
  /** Why nothing reaches the step. */
  problems: string[];
  onConfirm(): void;
}

/** The settings of one processing step. They count once they are confirmed. */
export function FineNodeEditor({ problems, onConfirm, ...props }: FineNodeEditorProps) {
  const { node, rows, fields, isSample } = props;
  const { t } = useTranslation(['pages/dataApplication', 'common']);
  const message = useMessage();
  const textOf = useProblemText();
  const kind = processKind(node.type);
  // A type without a kind has no panel, and then no button to confirm it either.
  const Panel = kind && PANELS[kind.code];
  const isConfirmed = node.configStatus === 'submitted';
  // Runs this one step alone, and only when confirmed, as half-entered settings would give
  // warnings of no use. The list names `node.config` instead of `node`, so a mere change of status
  // such as "executed" doesn't start it again.
  const warnings = useMemo(
    () => (isConfirmed ? executePipeline(rows, fields, [node], { isSample }).diagnostics : []),
    [isConfirmed, node.config, rows, fields, isSample],
  );

  function confirm(): void {
    // A check can find several problems; one message at a time is shown, and the step stays
    // unconfirmed.
    const [problem] = kind?.check(node.config, fields) ?? [];
    if (problem) message.error(textOf(problem));
    else onConfirm();
  }

  // Equal texts are merged, since the text serves as the key of its paragraph below. What keeps
  // rows from arriving comes first, because only five are shown.
  const texts = [...new Set([...problems, ...warnings.map(textOf)])];
  return (
    <section className="yqt-visual-panel">
      {texts.length > 0 && (
        <Alert
          type={problems.length ? 'error' : 'warning'}
          title={texts.slice(0, 5).map((text) => <p key={text}>{text}</p>)}
        />
      )}
      {Panel ? <Panel {...props} /> : <p>{t('processingUnknownNode')}</p>}
      {Panel && (
        <footer>
          <span>{t(isConfirmed ? 'processingConfirmed' : 'processingUnconfirmed')}</span>
          <Button type="primary" disabled={isConfirmed} onClick={confirm}>
            {t('common:queding')}
          </Button>
        </footer>
      )}
    </section>
  );
}

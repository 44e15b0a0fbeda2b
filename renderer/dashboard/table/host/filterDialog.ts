import { chartshow } from '../../../charts/core/base/chartshow';
import { cssPrefix } from '../../../charts/core/base/cssPrefix';
import type { Condition, ConditionGroup } from '../../../contracts/condition';
import type { FieldType } from '../../../contracts/widget';
import { h } from '../../../widgets/base/h';
import { ConditionEditor, type ConditionEditorOptions } from '../../../widgets/conditions/ConditionEditor';
import { LmModal } from '../../../widgets/modal/LmModal';

const CLASS = `${cssPrefix}_filter-dialog`;

interface FilterRequest {
  title?: string;
  name: string;
  /** What readers call the column, where that isn't its name. */
  label?: string;
  dataType: FieldType;
  groups: readonly ConditionGroup[];
  /** The comparison of a new condition. */
  operator?: number;
  /** The dates that are named by their distance from today, for whoever can read them. */
  relativeDates?: ConditionEditorOptions['relativeDates'];
  onConfirm: (groups: ConditionGroup[]) => void;
  /** Whether it was confirmed or not. */
  onClose?: () => void;
}

let close: (() => void) | null = null;

/** Where a value is typed. A date is chosen. */
const VALUE = '[data-cell=value] input:not(.lm-date-picker *)';

/**
 * Asks for the conditions on one column. Only one such dialog is open at a time, and nothing changes before it is
 * confirmed. Returns the function that closes it.
 */
export function openFilterDialog({
  title = chartshow.t('ziduanshaixuan'),
  name,
  label = name,
  dataType,
  groups,
  operator = 1,
  relativeDates,
  onConfirm,
  onClose,
}: FilterRequest): () => void {
  close?.();
  const template = (): Condition => ({ column: name, data_type: dataType, type: operator, value: '', logic: 1 });
  const editor = new ConditionEditor({
    prefix: cssPrefix,
    t: chartshow.t,
    groups: groups.length > 0 ? groups : [{ logic: 1, params: [template()] }],
    fields: [{ name: label, value: name, dataType }],
    relativeDates,
    template,
  });
  // Who has typed a value is done with the Enter key. Input methods use it for themselves.
  h(editor.el).on('keydown', (event) => {
    const { key, isComposing, target } = event;
    if (key !== 'Enter' || isComposing || !(target as Element).matches(VALUE)) return;
    event.preventDefault(); // a question that comes next would take it for its answer
    onConfirm(editor.getGroups());
    modal.close();
  });
  const modal = new LmModal({
    title,
    content: editor.el,
    width: 720,
    centered: true,
    maskClosable: false,
    okText: chartshow.t('queding'),
    cancelText: chartshow.t('quxiao'),
    className: CLASS,
    classNames: {
      root: `${CLASS}-mask`,
      header: `${CLASS}-title`,
      body: `${CLASS}-content`,
      footer: `${CLASS}-btn-group`,
    },
    titleClassName: `${CLASS}-title-text`,
    onOk: () => onConfirm(editor.getGroups()),
    afterClose: () => release(),
    open: true,
  });
  editor.el.querySelector<HTMLElement>(VALUE)?.focus({ preventScroll: true });
  const release = () => {
    if (close === release) close = null;
    editor.destroy();
    modal.destroy();
    onClose?.();
  };
  close = release;
  return release;
}

import { chartshow } from '../../../charts/core/base/chartshow';
import { cssPrefix } from '../../../charts/core/base/cssPrefix';
import type { Condition, ConditionGroup } from '../../../contracts/condition';
import type { FieldType } from '../../../contracts/widget';
import { ConditionEditor } from '../../../widgets/conditions/ConditionEditor';
import { LmModal } from '../../../widgets/modal/LmModal';

const CLASS = `${cssPrefix}_filter-dialog`;

interface FilterRequest {
  name: string;
  dataType: FieldType;
  groups: readonly ConditionGroup[];
  onConfirm: (groups: ConditionGroup[]) => void;
}

let close: (() => void) | null = null;

/**
 * Asks for the conditions on one column. Only one such dialog is open at a time, and nothing changes before it is
 * confirmed. Returns the function that closes it.
 */
export function openFilterDialog({ name, dataType, groups, onConfirm }: FilterRequest): () => void {
  close?.();
  const template = (): Condition => ({ column: name, data_type: dataType, type: 1, value: '', logic: 1 });
  const editor = new ConditionEditor({
    prefix: cssPrefix,
    t: chartshow.t,
    groups: groups.length > 0 ? groups : [{ logic: 1, params: [template()] }],
    fields: [{ name, value: name, dataType }],
    template,
  });
  const modal = new LmModal({
    title: chartshow.t('ziduanshaixuan'),
    content: editor.el,
    width: 720,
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
  const release = () => {
    if (close === release) close = null;
    editor.destroy();
    modal.destroy();
  };
  close = release;
  return release;
}

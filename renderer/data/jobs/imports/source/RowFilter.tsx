/*
 * Shows a button with the number of stored conditions and opens a dialog to edit them. The
 * dialog's builder keeps the draft, which is fetched through a ref when the user confirms. It goes
 * to onChange once every condition names its columns and the builder's own validation passes.
 */
import { FilterOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { EtlColumn } from '../../../../contracts/jobs';
import { FieldType } from '../../../../contracts/widget';
import {
  type ConditionBuilderHandle,
  ConditionFilterBuilder,
  type ConditionListData,
} from '../../../../shell/ui/conditions/ConditionBuilder';
import { BasicModal } from '../../../../shell/ui/dialog/BasicModal';
import { useBasicModal } from '../../../../shell/ui/dialog/useBasicModal';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';

interface RowFilterProps {
  value?: unknown;
  onChange?(conditions: ConditionListData['conditionList']): void;
  columns: readonly EtlColumn[];
  id?: string;
}

/** Which rows of the source the import takes. */
export function RowFilter({ value, onChange, columns, id }: RowFilterProps) {
  const { t } = useTranslation('pages/dataGovernance');
  const message = useMessage();
  const builder = useRef<ConditionBuilderHandle<ConditionListData>>(null);
  // A value that is not a list counts as 0, which leaves the number off the button.
  const count = Array.isArray(value) ? value.length : 0;
  // Type 4 is offered to the builder as a number, and other types pass unchanged. The memo keeps
  // the same list until columns changes.
  const fields = useMemo(
    () =>
      columns.map(
        ({ o_name, data_type }) =>
          ({ o_name, name: o_name, data_type: data_type === 4 ? FieldType.number : data_type }) as const,
      ),
    [columns],
  );
  const dialog = useBasicModal({
    onOk() {
      const conditions = builder.current?.getData().conditionList ?? [];
      // A condition without params, or with a param that lacks a column, stops the save before
      // onChange. An empty list passes this check, so all conditions can be removed.
      if (conditions.some(({ params }) => !params.length || params.some(({ column }) => !column))) {
        message.warning(t('dataGovernance.qingxuanzetiaojianziduan'));
        return false;
      }
      if (!builder.current?.validate()) return false;
      return onChange?.(conditions);
    },
  });
  return (
    <>
      <Button id={id} icon={<FilterOutlined />} onClick={dialog.show}>
        {t('dataGovernance.shezhitiaojian')}
        {count > 0 && ` (${count})`}
      </Button>
      <BasicModal title={t('dataGovernance.hangguolv')} width={760} {...dialog.modalProps}>
        <ConditionFilterBuilder ref={builder} visible showGroupList columnList={fields} currentGroup={value} />
      </BasicModal>
    </>
  );
}

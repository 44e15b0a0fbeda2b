/*
 * Builds a form with two choices, a table from a tree and an account attribute from a list, and
 * leaves the drawing to FormModal. Confirming and cancelling both call onCancel, and the caller
 * decides through `open` whether the dialog is shown.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { ACCOUNT_ATTRIBUTES } from '../../shell/ui/conditions/userAttributes';
import type { SettingsField } from '../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../shell/ui/form/FormModal';

interface UserAttributeSettingModalProps {
  open: boolean;
  onCancel(): void;
}

/**
 * The names of the fields below have to be keys of this type, since the form's values go by them.
 */
interface AttributeSource {
  attributeTable?: string;
  userField?: string;
}

const REPORTS = ['销售月度分析报表', '采购执行分析统计表', '库存综合驾驶舱看板'];
/**
 * The same titles stand under both parents, so each value gets its parent's value in front: the
 * first title under user-1 and under user-2 would otherwise be one and the same choice for the
 * tree.
 */
const SAMPLE = [
  { value: 'user-1', title: '王芳', children: REPORTS.slice(0, 2) },
  { value: 'user-2', title: '陈浩', children: REPORTS },
].map((user) => ({ ...user, children: user.children.map((title) => ({ value: `${user.value}-${title}`, title })) }));

/** Which field of a table names the user. There is no call yet that would store it. */
export function UserAttributeSettingModal({ open, onCancel }: UserAttributeSettingModalProps) {
  const { t } = useTranslation('pages/permissions');
  // Depends on t alone, so the options are built again when the texts change and not on each
  // render.
  const fields = useMemo((): SettingsField<AttributeSource>[] => {
    const placeholder = t('labels.selectPlaceholder');
    return [
      {
        name: 'attributeTable',
        label: t('labels.userAttributeTable'),
        type: 'tree-select',
        placeholder,
        options: SAMPLE,
        extraProps: {
          allowClear: true,
          showSearch: { treeNodeFilterProp: 'title' },
          treeLine: true,
          treeDefaultExpandAll: true,
          listHeight: 300,
        },
      },
      {
        name: 'userField',
        label: t('labels.userField'),
        type: 'select',
        placeholder,
        options: ACCOUNT_ATTRIBUTES.map(({ key }) => ({ value: key, label: t(`userFields.${key}`) })),
        extraProps: { allowClear: true },
      },
    ];
  }, [t]);
  return (
    <FormModal<AttributeSource>
      open={open}
      width={500}
      layout="horizontal"
      labelWidth={80}
      itemMarginBottom={12}
      title={t('labels.userAttributeModalTitle')}
      fields={fields}
      onOk={onCancel}
      onCancel={onCancel}
    />
  );
}

/*
 * Lists the masking rules, with one form for making and changing them and a panel of details and
 * examples beside the table. `edited` holds what the form starts from, and whether it has an id
 * decides between creating and updating. The selection is kept as an id alone, and the panel's
 * rule is looked up in the loaded rows. After a successful write the list is read again before the
 * user is told.
 */
import { PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import {
  createThirdApp,
  deleteThirdApp,
  getList,
  type MaskingRule,
  type MaskingRuleDraft,
  updateThirdApp,
} from '../../../services/masking_rule';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { useLocalTableData } from '../../../shell/ui/list/useLocalTableData';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { DetailList } from '../../parts/DetailList';
import { algorithmText, maskingColumns } from './columns';
import { maskingFields } from './fields';
import { buildPayloadByForm, getRuleReplaceText, maskedExample, ruleParts, WHOLE } from './rules';

const { f_masking_add, f_masking_edit, f_masking_del } = PERMISSIONS.m_masking;
/**
 * What the form of a new rule starts with. It has no id, and that absence selects both the
 * creating branch of `onOk` and the dialog's title.
 */
const NEW_RULE: Partial<MaskingRule> = { algorithm: 0, keep_prefix: 1, keep_suffix: 1, replace_char: '*' };

/** How confidential values are shown to those who may see a column only masked. */
export default function DataDesensitization() {
  const { t } = useTranslation('pages/dataDesensitization');
  const message = useMessage();
  const { hasFeature } = useFeaturePermission();
  const { dataLayer } = useLocalTableData<MaskingRule>(() => getList());
  const { refresh, dataSource } = dataLayer;
  const [selectedId, setSelectedId] = useState<Id>();
  // Looked up at each render, so a refresh brings the panel up to date, and it disappears when its
  // rule is no longer among the rows.
  const selected = dataSource.find(({ id }) => id === selectedId);
  const [edited, setEdited] = useState(NEW_RULE);

  const editor = useBasicModal({
    async onOk(form: MaskingRuleDraft) {
      const { id } = edited;
      // The answer's id is selected before the refresh, so the panel appears once the new row has
      // been loaded.
      if (id === undefined) setSelectedId((await createThirdApp(buildPayloadByForm(form))).id);
      else {
        // `known` is the rule as it was when the form opened, not as the list holds it now. It and
        // the form's values go through `ruleParts`, which gives both the same shape.
        const saved = await saveChanges({
          record: `masking rule ${id}`,
          known: ruleParts(edited),
          value: ruleParts(form),
          // Reads the full list anew and picks the rule by id; one that has been deleted meanwhile
          // gives undefined.
          read: async () => (await getList()).find((one) => one.id === id),
          partsOf: ruleParts,
          // The replacement settings are handled as one part, under the label of the algorithm,
          // but the request wants them side by side with the other fields. Spreading an undefined
          // `replacement` adds nothing.
          write: ({ replacement, ...changes }) => updateThirdApp({ id, ...changes, ...replacement }),
          nameOf: {
            name: t('columns.name'),
            show_full_on_hover: t('form.showFullOnHover'),
            replacement: t('columns.algorithm'),
          },
        });
        // Nothing was saved, so the selection, the refresh and the success message are all
        // skipped.
        if (!saved) return false;
        setSelectedId(id);
      }
      await refresh();
      message.success(t('common:caozuochenggong'));
      return true;
    },
  });
  const { show } = editor;

  const actions = useMemo<TableAction<MaskingRule>[]>(
    () => [
      {
        key: 'edit',
        label: t('common:bianji'),
        permission: f_masking_edit,
        onClick(rule) {
          // `||` fills in for empty text as well as for a missing one, so both fields start with
          // `*` whichever algorithm the rule uses, and switching the algorithm finds a usable
          // value. The same object later serves as `known`, so these fillings don't by themselves
          // look like changes of the user.
          setEdited({ ...rule, replace_char: rule.replace_char || '*', replace_value: rule.replace_value || '*' });
          show();
        },
      },
      {
        key: 'delete',
        label: t('common:shanchu'),
        danger: true,
        permission: f_masking_del,
        onClick: (rule) =>
          showConfirm({
            title: t('manage.deleteConfirmTitle'),
            content: t('manage.deleteConfirmContent', { name: rule.name }),
            type: 'error',
            async onOk() {
              // When this fails, the steps after it don't run: the selection stays and no success
              // is told.
              await deleteThirdApp(rule);
              // The updater form reads the selection of that moment. The actions are memoized
              // without `selectedId`, so a value taken from the closure could be out of date. A
              // different rule that is selected stays so.
              setSelectedId((id) => (id === rule.id ? undefined : id));
              await refresh();
              message.success(t('common:caozuochenggong'));
            },
          }),
      },
    ],
    [t, message, refresh],
  );

  const list = useModernListPage({
    columns: useMemo(() => maskingColumns(t), [t]),
    queryConditions: useMemo(
      () => [
        { key: 'name', label: t('columns.name') },
        {
          key: 'algorithm',
          label: t('columns.algorithm'),
          type: 'select' as const,
          options: [0, WHOLE].map((value) => ({ value, label: algorithmText(value, t) })),
        },
      ],
      [t],
    ),
    storageKey: 'settings-masking-rules-visible-columns-v1',
    lockedKeys: ['name'],
    actionColumnWidth: 130,
    dataLayer,
  });

  // The form's `fields` call `useMemo` inside this markup, and it is a hook like those above. An
  // early return before this point, or a condition around the form, would change the order of
  // hooks between renders.
  return (
    <ModernListLayout
      title={t('title')}
      actions={
        hasFeature(f_masking_add) && (
          <Button
            type="primary"
            icon={<PlusOutlined />}
            onClick={() => {
              // `edited` still holds the last rule that was opened, id included; without this
              // reset the form would show that rule and save over it.
              setEdited(NEW_RULE);
              show();
            }}
          >
            {t('newRule')}
          </Button>
        )
      }
      {...list.layoutProps}
    >
      <div className="yqt-data-beside">
        <DynamicTable
          {...list.tableProps}
          actions={actions}
          onRowClick={({ id }) => setSelectedId((shown) => (shown === id ? undefined : id))}
          tableProps={{ rowClassName: ({ id }) => (id === selectedId ? 'yqt-data-chosen' : '') }}
        />
        {selected && <RuleDetails rule={selected} />}
      </div>
      <FormModal<MaskingRuleDraft>
        title={t(edited.id === undefined ? 'newRule' : 'editRule')}
        fields={useMemo(() => maskingFields(t), [t])}
        formData={edited}
        {...editor.modalProps}
      />
    </ModernListLayout>
  );
}

/** What the rule makes of values that everybody knows. */
function RuleDetails({ rule }: { rule: MaskingRule }) {
  const { t } = useTranslation('pages/dataDesensitization');
  // Each text serves as key, label and input of the example at once, so the two have to differ in
  // every language.
  const examples = [t('example.phone'), t('example.name')];
  return (
    <aside>
      <DetailList
        title={rule.name}
        items={[
          { key: 'algorithm', label: t('columns.algorithm'), value: algorithmText(rule.algorithm, t) },
          { key: 'replace', label: t('columns.replaceDesc'), value: getRuleReplaceText(rule, t) },
          {
            key: 'hover',
            label: t('form.showFullOnHover'),
            value: t(rule.show_full_on_hover ? 'yes' : 'no'),
          },
        ]}
      />
      <DetailList
        title={t('example.title')}
        items={examples.map((value) => ({ key: value, label: value, value: maskedExample(value, rule) }))}
      />
    </aside>
  );
}

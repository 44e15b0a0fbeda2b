/*
 * Edits one filter control as a draft: its field on the left, the preview and the filtered widgets
 * in the middle, its settings on the right. Field, editor and target rows start from the chart and
 * stay local until confirmation, so cancelling changes nothing. Choosing a field renews the other
 * two, and `confirm` builds the finished widget from all three. The caller gets it together with a
 * function that brings the relations in line.
 */
import { Alert, Button, Collapse, Empty, Modal } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DashboardConfig, DashboardRelation } from '../../../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../../../contracts/widget';
import type { AdHocDataSet } from '../../../../../contracts/workspace';
import { classes } from '../../../../../shell/ui/classes';
import { currentField, findSourceField, type SourceField, sourceKeyOf } from '../../../filters/binding';
import { createFilterEditor, forField, resolveControlType } from '../../../filters/editor';
import { buildFilterTargets, type FilterTarget, patchTarget, readScope, usedFields } from '../../../filters/targets';
import { isChoice, isSelector } from '../../../filters/types';
import { configureFilter, sourceFieldOfWidget, withSelectorTargets } from '../../../filters/widget';
import { columnIdOf, dataSetOf, nameOf } from '../../../query/fields';
import { FieldTypeIcon } from '../../component/FieldTypeIcon';
import { FilterPreview } from './FilterPreview';
import { FilterSettings } from './FilterSettings';
import { TargetRows } from './TargetRows';
import { useFieldValues } from './useFieldValues';
import './filterDialog.css';

interface FilterDialogProps {
  /** The control. A new one has no id and no field yet. */
  chart: ChartOptionV2;
  /** The page of the device that is shown. */
  config: DashboardConfig;
  dataSets: readonly AdHocDataSet[];
  /**
   * Offered only while there is no data set to choose a field from.
   */
  onAddData(): void;
  onCancel(): void;
  /**
   * The relations come as a function, so the caller can apply it to those it has when it stores
   * the control.
   */
  onConfirm(chart: ChartOptionV2, relations: (before: DashboardRelation[]) => DashboardRelation[]): void;
}

/** By which field a control filters, how it looks and behaves, and which widgets it filters through what. */
export function FilterDialog({ chart, config, dataSets, onAddData, onCancel, onConfirm }: FilterDialogProps) {
  const { t } = useTranslation(['pages/adHocDashboard', 'pages/adHocDesigner', 'common']);
  // The field the control has so far, matched with the present data sets. It is `undefined` for a
  // new control, and that also picks the dialog's title.
  const stored = useMemo(() => {
    const field = chart.extensions.dashboardFilter ? sourceFieldOfWidget(chart) : undefined;
    return field && currentField(field, dataSets);
  }, [chart, dataSets]);
  // One row for each widget that can be filtered. `isOtherField` is true only if there was a field
  // and this one differs; for a new control it is false, as there is no earlier choice to part
  // from.
  const rowsOf = (field: SourceField | undefined) =>
    buildFilterTargets({
      ...{ config, dataSets, filterId: chart.id, source: field, scope: readScope(chart) },
      isOtherField: stored !== undefined && field !== undefined && sourceKeyOf(field) !== sourceKeyOf(stored),
    });
  // These states are filled once, when the dialog opens. Later changes of the props don't
  // overwrite the draft.
  const [source, setSource] = useState(stored);
  const [editor, setEditor] = useState(() => createFilterEditor(chart));
  const [targets, setTargets] = useState<readonly FilterTarget[]>(() => rowsOf(stored));
  const [message, setMessage] = useState('');
  const used = useMemo(() => usedFields(config, dataSets), [config, dataSets]);
  // The last argument is true only for controls that offer choices, the ones that have values to
  // list.
  const values = useFieldValues(source, dataSets, isChoice(editor.presentation));

  // Field, editor, rows and message change together, so no row is left that belongs to the former
  // field. What was set by hand in the rows is lost with that. An unknown key changes nothing.
  const choose = (key: string) => {
    const field = findSourceField(dataSets, key);
    if (!field) return;
    setSource(field);
    setEditor(forField(editor, field));
    setTargets(rowsOf(field));
    setMessage('');
  };
  // Gives the first reason that stands against confirming, or an empty text if there is none.
  const refusalOf = (): string => {
    if (!source) return t('chooseField');
    // A widget that is to be filtered needs a field of its own to be filtered through; rows that
    // are switched off may lack one.
    const open = targets.find(({ isuse, targetValue }) => isuse && !targetValue);
    if (open) return t('chooseTarget', { name: open.name });
    // Counts only while the values are typed in by hand. An empty list does no harm if they come
    // from the data set.
    const hasNoValues =
      isChoice(editor.presentation) && editor.valueSource === 'custom' && editor.customOptions.length === 0;
    return hasNoValues ? t('noCustomValues') : '';
  };
  const confirm = () => {
    const refusal = refusalOf();
    // Set even when it is empty, which removes the message of an earlier try.
    setMessage(refusal);
    if (refusal || !source) return;
    const controlType = resolveControlType(editor);
    // The title follows the field only if the field is new or another one. Changing just the
    // settings or targets keeps a title the author has given.
    const isOther = !stored || sourceKeyOf(source) !== sourceKeyOf(stored);
    const dataSetName = dataSetOf(source.dataSetId, dataSets)?.name ?? '';
    const next = configureFilter({
      ...{ chart, source, dataSetName, targets, editor: { ...editor, controlType }, updateTitle: isOther },
    });
    // Only selectors drive other widgets through relations. For the other controls the list is
    // empty, whatever their rows say.
    const driven = isSelector(editor.presentation) ? targets.filter(({ isuse }) => isuse).map(({ id }) => id) : [];
    onConfirm(next, (relations) => withSelectorTargets(relations, chart.id, driven));
  };

  // Compared with the key of each button below, which is made in the same way from a data set's id
  // and a column's id.
  const chosen = source && sourceKeyOf(source);
  return (
    <Modal
      open
      centered
      width="min(1120px, 94vw)"
      className="yqt-adhoc-filter"
      title={t(stored ? 'editFilter' : 'newFilter')}
      okText={t('common:queding')}
      cancelText={t('common:quxiao')}
      mask={{ closable: false }}
      onCancel={onCancel}
      onOk={confirm}
    >
      {message && <Alert type="error" showIcon title={message} />}
      <div className="yqt-adhoc-filter-columns">
        <section aria-label={t('filterField')}>
          <h3>{t('filterField')}</h3>
          {dataSets.length === 0 ? (
            <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('pages/adHocDesigner:noData')}>
              <Button size="small" onClick={onAddData}>
                {t('pages/adHocDesigner:addData')}
              </Button>
            </Empty>
          ) : (
            <Collapse
              ghost
              size="small"
              defaultActiveKey={[String(source?.dataSetId ?? dataSets[0]?.id ?? '')]}
              items={dataSets.map((dataSet) => ({
                key: String(dataSet.id),
                label: dataSet.name,
                children: dataSet.fields.map((column) => {
                  // The data set's id is made a string, as it is in a source field; otherwise the
                  // chosen button would not be recognized.
                  const key = sourceKeyOf({ dataSetId: String(dataSet.id), field: columnIdOf(column) });
                  return (
                    <button
                      key={key}
                      type="button"
                      aria-pressed={key === chosen}
                      className={classes(key === chosen && 'is-chosen')}
                      onClick={() => choose(key)}
                    >
                      <FieldTypeIcon field={column} />
                      <span>{nameOf(column)}</span>
                      {used.has(key) && <small>{t('fieldInUse')}</small>}
                    </button>
                  );
                }),
              }))}
            />
          )}
        </section>
        <section aria-label={t('filterTargets')}>
          <h3>{t('preview')}</h3>
          <FilterPreview editor={editor} {...values} />
          <h3>{t('filterTargets')}</h3>
          <TargetRows
            targets={targets}
            hasField={source !== undefined}
            onChange={(id, patch) =>
              setTargets(targets.map((row) => (row.id === id && source ? patchTarget(row, patch, source) : row)))
            }
          />
        </section>
        <section aria-label={t('filterSettings')}>
          <h3>{t('filterSettings')}</h3>
          <FilterSettings field={source} editor={editor} onChange={setEditor} />
        </section>
      </div>
    </Modal>
  );
}

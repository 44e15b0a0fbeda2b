/*
 * Asks for the name, folder, kind and data of a new report, saves it, and hands the saved record
 * to the page. The parent opens the dialog through the ref with a menu entry, and that entry
 * together with the permitted kinds decides what is offered. On confirmation newReport turns the
 * form's values into a record, setSheet stores it, and onCreated gets the result.
 */
import { type Ref, useImperativeHandle, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import type { ReportRecord } from '../../services/bi';
import { setSheet } from '../../services/sheet';
import { DataChoice } from '../../shell/ui/data/DataChoice';
import { useDataTrees } from '../../shell/ui/data/useDataTrees';
import { useBasicModal } from '../../shell/ui/dialog/useBasicModal';
import type { SettingsField } from '../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../shell/ui/form/FormModal';
import { FolderSelect } from '../../shell/ui/resource/FolderSelect';
import type { ResourceNode } from '../../shell/ui/resource/resourceNode';
import { KINDS, type NewKind, type NewReport, newReport } from './newReport';

export interface CreatedReportHandle {
  /** 1 an analysis, 2 a spreadsheet report. */
  open(kind: 1 | 2 | '1' | '2'): void;
}

interface CreatedReportProps {
  /** Those that this user can make and design here. */
  kinds: readonly NewKind[];
  tree: readonly ResourceNode[];
  /** Into which it goes at first. */
  folder: Id;
  onCreated(report: ReportRecord, kind: NewKind): unknown;
  ref?: Ref<CreatedReportHandle>;
}

/** Starts a report: its name, its place, and the data that it will use. */
export function CreatedReport({ kinds, tree, folder, onCreated, ref }: CreatedReportProps) {
  const { t } = useTranslation(['pages/analysis', 'common', 'components/viewer']);
  const [opened, setOpened] = useState<1 | 2>(1);
  const trees = useDataTrees(undefined, true);
  const dialog = useBasicModal({
    async onOk(report: NewReport) {
      // The callback needs the stored record, since the caller builds the designer's address from
      // its id. If saving fails, onCreated isn't reached.
      const made = await setSheet<ReportRecord>(newReport(report));
      void onCreated(made, report.kind);
    },
  });
  // Without a dependency list the handle is renewed on each render, so open calls the current
  // dialog.
  useImperativeHandle(ref, () => ({
    open(kind) {
      // Accepts the entry as number or text: "2" becomes 2, and whatever isn't 2 counts as 1.
      setOpened(Number(kind) === 2 ? 2 : 1);
      dialog.show();
    },
  }));

  // Keeps the order of KINDS, so the first permitted kind is the preset one. Somebody who may make
  // only adHoc and html under entry 1 starts with adHoc.
  const offered = useMemo(() => KINDS[opened].filter((kind) => kinds.includes(kind)), [opened, kinds]);
  const fields: SettingsField<NewReport>[] = [
    {
      name: 'name',
      label: t('mingcheng'),
      rules: [{ required: true, whitespace: true, message: t('qingshurumingcheng') }],
      extraProps: { maxLength: 100 },
    },
    {
      name: 'folder',
      label: t('wenjianjia'),
      type: 'custom',
      rules: [{ required: true, message: t('qingxuanzewenjianjia') }],
      customRender: () => <FolderSelect tree={tree} />,
    },
    ...(offered.length > 1
      ? [
          {
            name: 'kind' as const,
            label: t('leixing'),
            type: 'segmented' as const,
            options: offered.map((kind) => ({ value: kind, label: t(`components/viewer:kinds.${kind}`) })),
          },
        ]
      : []),
    {
      name: 'data',
      label: null,
      type: 'custom',
      layout: 'vertical',
      // The designer of pages offers all sheets by itself.
      dependency: { condition: { field: 'kind', operator: 'not_equals', value: 'html' } },
      // In newReport the setting for html takes no data, so a choice made before switching to html
      // doesn't get into the record.
      customRender: () => <DataChoice trees={trees} treeHeight={260} />,
    },
  ];
  // The kind is preset in formData even where a single kind is offered and the form therefore has
  // no field for it.
  return (
    <FormModal<NewReport>
      title={t(opened === 1 ? 'xinjianfenxi' : 'xinjiandianzibiaoge')}
      width={760}
      layout="horizontal"
      labelWidth={72}
      labelAlign="left"
      fields={fields}
      formData={{ folder, kind: offered[0] }}
      {...dialog.modalProps}
    />
  );
}

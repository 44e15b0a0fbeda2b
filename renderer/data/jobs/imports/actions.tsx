/*
 * Supplies what can be done with imports in their list: edit, run and log for a single row, and an
 * export for several chosen ones. The row actions leave navigation and running to the caller. The
 * export is a hook, as it has a dialog: the click stores the chosen rows, which opens the dialog,
 * and its OK leads to a second question before the file is made and downloaded.
 */
import { ExportOutlined } from '@ant-design/icons';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { EtlTaskRecord } from '../../../contracts/jobs';
import { exportTask } from '../../../services/etlTask';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { downloadFile } from '../../../shell/ui/files/downloadFile';
import { FormModal } from '../../../shell/ui/form/FormModal';
import type { BatchAction, BatchActionContext } from '../../../shell/ui/list/BatchBar';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import type { Translate } from '../parts/jobColumns';

const { f_etl_edit, f_etl_run, f_etl_log } = PERMISSIONS.m_etl;

interface ImportActions {
  t: Translate;
  navigate(path: string): unknown;
  onRun(task: EtlTaskRecord): unknown;
}

export const importActions = ({ t, navigate, onRun }: ImportActions): TableAction<EtlTaskRecord>[] => [
  {
    key: 'edit',
    label: t('common:bianji'),
    permission: f_etl_edit,
    onClick: ({ id }) => navigate(`/dataspace/etl/${id}`),
  },
  {
    key: 'run',
    label: t('dataGovernance.shoudonggengxin'),
    permission: f_etl_run,
    disabled: ({ status }) => status === 1 || status === 2,
    onClick: onRun,
  },
  {
    key: 'log',
    label: t('dataGovernance.rizhi'),
    permission: f_etl_log,
    // The name is encoded because it may hold characters that mean something in a query: "a&b"
    // would otherwise end at "a".
    onClick: ({ id, name }) => navigate(`/dataspace/run-log?task=${id}&name=${encodeURIComponent(name)}`),
  },
];

interface ExportOptions {
  with_source: boolean;
}

/** The action that writes chosen imports into a file, and the dialog that asks what belongs in it. */
export function useExport() {
  const { t } = useTranslation(['pages/dataGovernance', 'common']);
  const message = useMessage();
  // Holds the context from the click on export, with the rows and the way to clear their
  // selection. Being undefined is what keeps the dialog closed.
  const [chosen, setChosen] = useState<BatchActionContext<EtlTaskRecord>>();

  const batchAction: BatchAction<EtlTaskRecord> = {
    key: 'export',
    label: t('dataGovernance.daochu'),
    icon: <ExportOutlined />,
    onClick: setChosen,
  };

  function confirm(options: ExportOptions): boolean {
    // This only opens the question. The export runs later in onOk, which closes the dialog itself
    // by clearing chosen.
    showConfirm({
      title: t('dataGovernance.tishi'),
      content: t('dataGovernance.ninquedingshidaochuxuanzhongrenwu'),
      async onOk() {
        if (!chosen) return;
        const ids = chosen.selectedRows.map(({ id }) => id);
        const { download_url } = await exportTask({ ids, ...options });
        // Without a link, or when the download fails, the user gets a message and the function
        // ends early. The selection and the dialog stay, so the export can be tried again with the
        // same rows.
        if (!download_url) return void message.error(t('dataGovernance.daochushibai_wumeiyoulink'));
        try {
          await downloadFile(download_url);
        } catch {
          return void message.error(t('dataGovernance.daochushibai'));
        }
        message.success(t('dataGovernance.daochuchenggong'));
        chosen.clearSelection();
        setChosen(undefined);
      },
    });
    return false; // the dialog stays until there is a file
  }

  const dialog = (
    <FormModal<ExportOptions>
      open={chosen !== undefined}
      title={t('dataGovernance.daochu')}
      fields={[{ name: 'with_source', label: t('dataGovernance.withSource'), type: 'switch' }]}
      formData={{ with_source: true }}
      onOk={confirm}
      onCancel={() => setChosen(undefined)}
    />
  );
  return { batchAction, dialog };
}

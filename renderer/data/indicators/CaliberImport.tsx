/*
 * Collects files, a conflict strategy and a folder in a form, sends them in one request and then
 * shows what came of it in a second dialog. Control passes from the form's OK to run, which stores
 * the answer in result; that state alone decides whether the second dialog is open. The form is
 * closed before the parent reloads, so the counts can be read while the list is being refreshed.
 */
import { Alert } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import { isRecord } from '../../kernel/records';
import { type ImportResult, importCalibers } from '../../services/caliber';
import { isCalledOff } from '../../shell/core/failures';
import { BasicModal } from '../../shell/ui/dialog/BasicModal';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import type { SettingsField } from '../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../shell/ui/form/FormModal';
import { FolderSelect } from '../../shell/ui/resource/FolderSelect';
import type { ResourceNode } from '../../shell/ui/resource/resourceNode';
import { FileInput } from '../sheets/imports/DataFileImport';

interface ImportProps {
  open: boolean;
  tree: readonly ResourceNode[];
  folder?: Id;
  onImported(): unknown;
  onClose(): void;
}

interface Choice {
  files?: File[];
  strategy: string;
  folder?: Id;
}

/**
 * These values are the radio options, the endings of the translation keys and what is sent to the
 * server. A new one needs a text under conflicts, and the starting value 'skip' has to stay among
 * them.
 */
const STRATEGIES = ['skip', 'replace', 'keep_both'] as const;

/** Takes indicators from files. */
export function CaliberImport({ open, tree, folder, onImported, onClose }: ImportProps) {
  const { t } = useTranslation(['caliber', 'common']);
  const message = useMessage();
  // Undefined keeps the result dialog shut; closing that dialog sets it back.
  const [result, setResult] = useState<ImportResult>();
  const fields = useMemo(
    (): SettingsField<Choice>[] => [
      { name: 'files', label: t('files'), type: 'custom', customRender: () => <FileInput /> },
      {
        name: 'strategy',
        label: t('conflict'),
        type: 'radio',
        options: STRATEGIES.map((value) => ({ value, label: t(`conflicts.${value}`) })),
      },
      { name: 'folder', label: t('folder'), type: 'custom', customRender: () => <FolderSelect tree={tree} /> },
    ],
    [t, tree],
  );
  // Memoized so that a render without a new folder hands the form the same object.
  const formData = useMemo(() => ({ strategy: 'skip', folder }), [folder]);

  async function run({ files = [], strategy, folder: target }: Choice): Promise<boolean> {
    if (!files.length) {
      message.warning(t('qingxuandedatawenjian'));
      return false;
    }
    const form = new FormData();
    // append adds to the key instead of replacing it: two files give two entries named files.
    for (const file of files) form.append('files', file, file.name);
    form.append('conflict_strategy', strategy);
    // No folder goes out as an empty text, since FormData would turn undefined into the word
    // "undefined". With ?? a folder 0 still goes out as "0".
    form.append('folder', String(target ?? ''));
    try {
      // An answer without a body becomes {}, which is truthy: the result dialog opens all the same
      // and shows three zeros.
      setResult((await importCalibers(form)) ?? {});
    } catch (error) {
      // A called-off import skips the message and goes on below: the form closes and the list is
      // reloaded, but no result is shown.
      if (!isCalledOff(error)) {
        // The server's detail goes before the message, and the general text is used when both are
        // empty.
        const { detail, message: reason } = isRecord(error) ? error : { detail: '', message: (error as Error).message };
        message.error(String(detail || reason || t('daorushibai')));
        return false;
      }
    }
    onClose();
    await onImported();
    return true;
  }

  // Empty before the first result and when the answer names no failures, which leaves the warning
  // out.
  const failed = result?.failed ?? [];
  return (
    <>
      <FormModal<Choice>
        open={open}
        title={t('importFiles')}
        fields={fields}
        formData={formData}
        onOk={run}
        onCancel={onClose}
      />
      <BasicModal
        open={Boolean(result)}
        title={t('importResult')}
        onOk={() => setResult(undefined)}
        onCancel={() => setResult(undefined)}
      >
        <p>
          {t('importCounts', {
            created: result?.created_count ?? 0,
            updated: result?.updated_count ?? 0,
            skipped: result?.skipped_count ?? 0,
          })}
        </p>
        {failed.length > 0 && (
          <Alert
            type="warning"
            title={failed.map(({ indicator_name: name, reason }, place) => (
              <p key={place}>{[name, reason].filter(Boolean).join('：')}</p>
            ))}
          />
        )}
      </BasicModal>
    </>
  );
}

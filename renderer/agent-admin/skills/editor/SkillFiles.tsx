/*
 * Lists the files in one folder of a skill and lets the user add, replace and delete them. The
 * whole file list of the skill is loaded once per id and narrowed to the folder here, so paths
 * keep their folder prefix everywhere except in the shown name. Uploading and deleting go to the
 * server at once, without waiting for the form's save, and each ends by reading the list again.
 * With disabled set, the list stays but its buttons go.
 */
import { DeleteOutlined, FileExcelOutlined, FileImageOutlined, FileOutlined, UploadOutlined } from '@ant-design/icons';
import { Button, Empty, Spin, Upload } from 'antd';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../../services/agent';
import { quietAgentApi } from '../../../services/agent/quietApi';
import type { SkillConfig } from '../../../services/agent/skills';
import { showConfirm, showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { formatFileSize } from '../../../shell/ui/files/fileEntries';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useTold } from '../../parts/useTold';

const PICTURES = ['png', 'jpg', 'jpeg', 'gif', 'webp', 'svg'];
const SHEETS = ['xlsx', 'xls', 'csv'];

function getAssetIcon(name: string) {
  // Lower case makes "Logo.PNG" match as "png". A path without a dot yields itself as the
  // extension, matches neither list and gets the plain icon.
  const extension = name.split('.').at(-1)?.toLowerCase() ?? '';
  if (PICTURES.includes(extension)) return <FileImageOutlined style={{ color: 'var(--ant-qn-color-primary)' }} />;
  if (SHEETS.includes(extension)) return <FileExcelOutlined style={{ color: 'var(--ant-qn-color-success)' }} />;
  return <FileOutlined style={{ color: 'var(--ant-qn-color-text-tertiary)' }} />;
}

interface SkillFilesProps {
  skill: SkillConfig;
  folder: 'references' | 'assets';
  disabled?: boolean;
}

/** The files in one folder of a skill. */
export function SkillFiles({ skill, folder, disabled }: SkillFilesProps) {
  const { t } = useTranslation(['pages/skills', 'common']);
  const told = useTold();
  const { value, loading, hasFailed, reload } = useLoaded(skill.id, (id) => agentApi.getSkillFiles(id));
  // The slash belongs to the test: with the folder "assets", a path such as "assets-old/a.png" is
  // left out.
  const files = (value ?? []).filter(({ path }) => path.startsWith(`${folder}/`));

  async function upload(file: File): Promise<void> {
    await told(
      async () => {
        const stored = await quietAgentApi.getSkillFiles(skill.id); // others may have added some meanwhile
        // The stored path is built as folder, slash and file name, so "logo.png" in assets is
        // compared as "assets/logo.png". A file of the same name in the other folder does not
        // count.
        const isThere = stored.some(({ path }) => path === `${folder}/${file.name}`);
        // Returning here leaves the stored file as it is, because the upload comes after the
        // question.
        if (isThere && !(await mayReplace(file.name))) return false;
        await quietAgentApi.uploadSkillAsset(skill.id, file, folder);
      },
      { success: t('common:shangchuanchenggong'), failure: t('skillManager.uploadFailed') },
    );
    await reload();
  }
  // Turns the dialog's two callbacks into one promise, so that upload can wait for the answer in
  // the middle of its work.
  const mayReplace = (name: string) =>
    new Promise<boolean>((resolve) => {
      showConfirm({
        title: t('replaceFile.title', { name }),
        content: t('replaceFile.content'),
        okText: t('replaceFile.ok'),
        type: 'error',
        onOk: () => resolve(true),
        onCancel: () => resolve(false),
      });
    });
  // The path is the full one with its folder, which is also what the server call expects.
  const remove = (path: string) =>
    showDeleteConfirm({
      itemName: path,
      async onOk() {
        await told(() => quietAgentApi.deleteSkillFile(skill.id, path), { success: t('common:shanchuchenggong') });
        await reload();
      },
    });

  if (hasFailed) return <LoadFailed onRetry={reload} />;
  // The file that serves as the skill's icon has no delete button, as its path is still referred
  // to by the skill.
  return (
    <>
      {!disabled && (
        <Upload
          multiple
          showUploadList={false}
          beforeUpload={(file) => {
            // Runs for each picked file by itself, so several files may be checked and uploaded
            // side by side. Returning false keeps the Upload component from sending the file on
            // its own.
            void upload(file);
            return false;
          }}
        >
          <Button icon={<UploadOutlined />}>{t('addFiles')}</Button>
        </Upload>
      )}
      <Spin spinning={loading}>
        {files.length ? (
          <ul className="yqt-skill-files">
            {files.map(({ path, size }) => (
              <li key={path}>
                {getAssetIcon(path)}
                <span title={path}>{path.slice(folder.length + 1)}</span>
                <small>{formatFileSize(size)}</small>
                {!disabled && path !== skill.icon && (
                  <Button
                    type="text"
                    size="small"
                    icon={<DeleteOutlined />}
                    aria-label={`${t('common:shanchu')}: ${path}`}
                    onClick={() => remove(path)}
                  />
                )}
              </li>
            ))}
          </ul>
        ) : (
          <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('noFiles')} />
        )}
      </Spin>
    </>
  );
}

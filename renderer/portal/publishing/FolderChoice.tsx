import { Button } from 'antd';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import { FolderSelect } from '../../shell/ui/resource/FolderSelect';
import type { PublishFolders } from './usePublishFolders';

interface FolderChoiceProps {
  folders: PublishFolders;
  value?: Id;
  onChange(folder: Id | undefined): void;
  /** It has to be chosen, and isn't. */
  isMissing?: boolean;
}

/** Where something is published. Folders that could not be read say so, and can be read again. */
export function FolderChoice({ folders, value, onChange, isMissing }: FolderChoiceProps) {
  const { t } = useTranslation(['pages/publishManage', 'common']);
  const { tree, loading, hasFailed, reload } = folders;
  return (
    <>
      <FolderSelect
        tree={tree}
        // Before the folders are there it would show a number.
        value={tree.length > 0 && value !== '' ? value : undefined}
        onChange={onChange}
        showsPath
        loading={loading}
        status={isMissing ? 'error' : undefined}
        placeholder={t('common:qingxuanze')}
        aria-label={t('fabuweizhi')}
      />
      {hasFailed && (
        <p role="alert" className="yqt-publish-problem">
          {t('muluweijiazai')}
          <Button type="link" size="small" loading={loading} onClick={() => void reload()}>
            {t('common:chongshi')}
          </Button>
        </p>
      )}
      {isMissing && !hasFailed && (
        <p role="alert" className="yqt-publish-problem">
          {t('qingxuanzeweizhi')}
        </p>
      )}
    </>
  );
}

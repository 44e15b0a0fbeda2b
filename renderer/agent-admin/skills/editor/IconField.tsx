/*
 * Shows a skill's picture and replaces it with a chosen file. The file is checked for extension
 * and size before anything is sent; then it is uploaded, the skill is pointed at it, the former
 * picture is deleted and the caller is told. A failure in the first two steps ends the run there.
 */
import { UploadOutlined } from '@ant-design/icons';
import { Button, Upload } from 'antd';
import { useTranslation } from 'react-i18next';
import { quietAgentApi } from '../../../services/agent/quietApi';
import type { SkillConfig } from '../../../services/agent/skills';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useSingleRuns } from '../../../shell/ui/hooks/useSingleRun';
import { SkillIcon } from '../../../shell/ui/SkillIcon';
import { useTold } from '../../parts/useTold';
import { nameOf } from '../skillRights';

const ICON_TYPES = ['png', 'jpg', 'jpeg', 'gif', 'webp', 'svg'];
/**
 * In bytes, 1024 × 1024; a file of exactly this size still passes.
 */
const LARGEST_ICON = 1_048_576;

/** "assets/icon.jpg" for "Photo.JPG"; undefined for a file that can be no icon. */
export function iconPathOf({ name, size }: Pick<File, 'name' | 'size'>): string | undefined {
  // Without the test for a dot, a file called just "png" would pass as a picture, as split gives
  // back the whole name.
  const extension = name.includes('.') ? (name.split('.').at(-1) ?? '').toLowerCase() : '';
  return ICON_TYPES.includes(extension) && size <= LARGEST_ICON ? `assets/icon.${extension}` : undefined;
}

interface IconFieldProps {
  skill: SkillConfig;
  disabled?: boolean;
  onSaved(): unknown;
}

/** The picture of a skill. The old one goes last, so that a failure leaves the skill as it was. */
export function IconField({ skill, disabled, onSaved }: IconFieldProps) {
  const { t } = useTranslation(['pages/skills', 'common']);
  const message = useMessage();
  const told = useTold();
  const [uploading, run] = useSingleRuns();

  async function upload(file: File, icon: string): Promise<void> {
    // Renamed to the last part of `icon`, so that the uploaded name and the path stored in the
    // skill agree.
    const named = new File([file], icon.split('/').at(-1) ?? '', { type: file.type || 'image/png' });
    const isSaved = await told(
      async () => {
        await quietAgentApi.uploadSkillAsset(skill.id, named, 'assets');
        // Only after the upload, so the skill never points to a file that wasn't taken.
        await quietAgentApi.updateSkillConfig(skill.id, { icon });
      },
      { success: t('common:shangchuanchenggong'), failure: t('skillManager.uploadFailed') },
    );
    if (!isSaved) return;
    // With an unchanged path the delete would remove the new picture. A failed delete is ignored,
    // since the new icon is in use by then.
    if (skill.icon && skill.icon !== icon) await quietAgentApi.deleteSkillFile(skill.id, skill.icon).catch(() => {});
    await onSaved();
  }

  return (
    <div className="yqt-skill-head">
      <SkillIcon iconUrl={skill.icon_url || skill.icon} displayName={nameOf(skill)} name={skill.name} />
      <Upload
        accept={ICON_TYPES.map((type) => `.${type}`).join()}
        showUploadList={false}
        disabled={disabled}
        beforeUpload={(file) => {
          const icon = iconPathOf(file);
          if (icon) void run('', () => upload(file, icon));
          else message.error(t('skillManager.iconHint'));
          // The component neither sends nor lists the file; `upload` does the sending.
          return Upload.LIST_IGNORE;
        }}
      >
        <Button icon={<UploadOutlined />} loading={uploading.size > 0} disabled={disabled}>
          {t('changeIcon')}
        </Button>
      </Upload>
    </div>
  );
}

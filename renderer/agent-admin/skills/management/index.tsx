/*
 * Shows the organisation's skills as a grid and offers what the user's permissions allow: create,
 * edit, switch on or off, import, export and delete. One loaded list feeds both the grid and the
 * editor, and it is read again after changes instead of being patched here. The editor is driven
 * by an id, through which its record is looked up in the list.
 */
import { PlusOutlined } from '@ant-design/icons';
import { Button, type MenuProps } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../../services/agent';
import { quietAgentApi } from '../../../services/agent/quietApi';
import type { Id } from '../../../services/agent/request';
import type { SkillConfig } from '../../../services/agent/skills';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRuns } from '../../../shell/ui/hooks/useSingleRun';
import { useTold } from '../../parts/useTold';
import { SkillForm } from '../editor/SkillForm';
import { SkillGrid } from '../SkillGrid';
import { nameOf } from '../skillRights';
import { ToggleLabel } from '../ToggleLabel';
import { useSkillArchives } from '../useSkillArchives';

const { f_ai_skill_add, f_ai_skill_edit, f_ai_skill_delete, f_ai_skill_enable, f_ai_skill_import, f_ai_skill_export } =
  PERMISSIONS.m_ai_skill;

/**
 * A record without the flag counts as active, just as in the editor's form.
 */
const isActive = ({ is_active }: SkillConfig) => is_active !== false;

/** The skills of the organisation. */
export default function SkillManagement() {
  const { t } = useTranslation(['pages/skills', 'common']);
  const told = useTold();
  const { hasFeature } = useFeaturePermission();
  const list = useLoaded('skills', () => agentApi.getSkillConfigs());
  // Runs are kept by skill id as text, so the busy mark shows on the skill that is being switched
  // and not on the others.
  const [switching, run] = useSingleRuns();
  // Undefined means closed, an empty object a new skill, and an id the skill to edit.
  const [editor, setEditor] = useState<{ id?: Id }>();
  const { exportZip, importZip } = useSkillArchives('org', list.reload);

  // Sends the flag alone, turned from what the list shows, so the other settings are not written
  // back from a list that may be old. Success brings no message; the reloaded list shows it.
  const toggle = (skill: SkillConfig) =>
    run(String(skill.id), async () => {
      await told(() => quietAgentApi.updateSkillConfig(skill.id, { is_active: !isActive(skill) }), {
        failure: t('common:caozuoshibai'),
      });
      await list.reload();
    });
  const remove = (skill: SkillConfig) =>
    showDeleteConfirm({
      itemName: nameOf(skill),
      // The reload waits for the deletion, or the list could come back with the skill still in it.
      async onOk() {
        await told(() => quietAgentApi.deleteSkillConfig(skill.id), {
          success: t('common:shanchuchenggong'),
          failure: t('skillManager.deleteFailed'),
        });
        await list.reload();
      },
    });

  // Gives a list of one or none, so that spreading it below leaves no gap in the menu where a
  // permission is missing.
  const entry = (feature: string, item: NonNullable<MenuProps['items']>[number]) => (hasFeature(feature) ? [item] : []);
  const buildDropdownItems = (skill: SkillConfig): NonNullable<MenuProps['items']> => [
    ...entry(f_ai_skill_enable, {
      key: 'toggle',
      label: (
        <ToggleLabel
          isOn={isActive(skill)}
          isBusy={switching.has(String(skill.id))}
          onToggle={() => void toggle(skill)}
        >
          {t(isActive(skill) ? 'skillManager.deactivate' : 'skillManager.activate')}
        </ToggleLabel>
      ),
    }),
    ...entry(f_ai_skill_edit, { key: 'edit', label: t('common:bianji'), onClick: () => setEditor({ id: skill.id }) }),
    ...entry(f_ai_skill_export, {
      key: 'export',
      label: t('skillManager.exportZip'),
      onClick: () => void exportZip(skill),
    }),
    ...entry(f_ai_skill_delete, {
      key: 'delete',
      label: t('skillManager.deleteServerSkill'),
      danger: true,
      disabled: skill.is_system,
      // System skills show this entry greyed out, so the click does not reach the dialog for them.
      onClick: () => remove(skill),
    }),
  ];

  // Opening and importing are passed as undefined without the permission, so the grid has no
  // handler to call. Since the editor's record comes from the list, a reload hands it the newest
  // version, yet the form is not refilled while the id stays the same.
  return (
    <>
      <SkillGrid
        title={t('title')}
        actions={
          hasFeature(f_ai_skill_add) && (
            <Button type="primary" icon={<PlusOutlined />} onClick={() => setEditor({})}>
              {t('newSkill')}
            </Button>
          )
        }
        list={list}
        isActive={isActive}
        menuOf={buildDropdownItems}
        onOpen={hasFeature(f_ai_skill_edit) ? (skill) => setEditor({ id: skill.id }) : undefined}
        onImport={hasFeature(f_ai_skill_import) ? (archive) => void importZip(archive) : undefined}
      />
      <SkillForm
        open={editor !== undefined}
        mode={editor?.id === undefined ? 'create' : 'edit'}
        initial={list.value?.find(({ id }) => id === editor?.id)}
        defaultSourceNs="org"
        onSaved={list.reload}
        onClose={() => setEditor(undefined)}
      />
    </>
  );
}

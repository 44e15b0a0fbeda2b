/*
 * Shows the skills of the workspace in a grid and lets the user switch, edit, export, import and
 * delete them. getPermissions decides which menu items a skill gets, and activationOf tells how
 * its switch stands. Changes go to the server, after which the whole list is loaded again and the
 * parent is told; no skill is altered locally. State holds ids only, so the detail view and the
 * editor find their skill in the list as it was last loaded.
 */
import { PlusOutlined } from '@ant-design/icons';
import { Button, type MenuProps } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../../services/agent';
import { quietAgentApi } from '../../../services/agent/quietApi';
import type { Id } from '../../../services/agent/request';
import type { SkillConfig } from '../../../services/agent/skills';
import { useDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRuns } from '../../../shell/ui/hooks/useSingleRun';
import { useTold } from '../../parts/useTold';
import { SkillForm } from '../editor/SkillForm';
import { SkillGrid } from '../SkillGrid';
import { activationOf, getPermissions, nameOf } from '../skillRights';
import { ToggleLabel } from '../ToggleLabel';
import { useSkillArchives } from '../useSkillArchives';
import { SkillDetail } from './SkillDetail';

interface SkillManagerProps {
  /** Called after the list has changed. */
  onSkillsChanged?(): void;
}

/** The skills that the user can work with: the organisation's and his own. */
export function SkillManager({ onSkillsChanged }: SkillManagerProps) {
  const { t } = useTranslation(['pages/skills', 'common']);
  const told = useTold();
  const { showDeleteConfirm } = useDeleteConfirm();
  const list = useLoaded('workspace', () => agentApi.getWorkspaceSkillConfigs());
  const [switching, run] = useSingleRuns();
  const [detailId, setDetailId] = useState<Id>();
  // Three states in one value: undefined is closed, an empty object creates a new skill, and an
  // object with an id edits that one.
  const [editor, setEditor] = useState<{ id?: Id }>();
  // The parent is called after the reload has settled, so it does not hear of a change before this
  // list has been asked for again.
  const loadSkillConfigs = async () => {
    await list.reload();
    onSkillsChanged?.();
  };
  const { exportZip, importZip } = useSkillArchives('user', loadSkillConfigs);

  // Runs are kept apart by skill. The key has to be the same String(skill.id) that menuOf looks up
  // in switching, or the label would not show that its skill is busy.
  const toggle = (skill: SkillConfig) =>
    run(String(skill.id), async () => {
      // Sends the opposite of the switch as shown. With user_active unset and org_active true the
      // skill counts as on, so false is sent.
      await told(() => quietAgentApi.toggleSkillConfig(skill.id, !activationOf(skill).isActive), {
        failure: t('common:caozuoshibai'),
      });
      await loadSkillConfigs();
    });
  const uninstall = (skill: SkillConfig) =>
    showDeleteConfirm({
      itemName: nameOf(skill),
      async onOk() {
        const isGone = await told(() => quietAgentApi.deleteSkillConfig(skill.id), {
          success: t('common:shanchuchenggong'),
          failure: t('skillManager.deleteFailed'),
        });
        // The detail view closes only when told reports success; the reload below does not depend
        // on that.
        if (isGone) setDetailId(undefined);
        await loadSkillConfigs();
      },
    });

  function menuOf(skill: SkillConfig): NonNullable<MenuProps['items']> {
    const { canToggle, canEdit, canExport, canUninstall } = getPermissions(skill);
    const { isActive, isDisabled } = activationOf(skill);
    // Stays empty for a system skill, which has none of the four rights. A skill of the
    // organisation gets the switch and the export, and the user's own skill gets all four items.
    const items: NonNullable<MenuProps['items']> = [];
    if (canToggle) {
      const label = isActive ? 'skillManager.deactivate' : 'skillManager.activate';
      items.push({
        key: 'toggle',
        label: (
          <ToggleLabel
            isOn={isActive}
            isDisabled={isDisabled}
            isBusy={switching.has(String(skill.id))}
            onToggle={() => void toggle(skill)}
          >
            {isDisabled ? t('skillManager.orgDisabledTip') : t(label)}
          </ToggleLabel>
        ),
      });
    }
    if (canEdit) items.push({ key: 'edit', label: t('common:bianji'), onClick: () => setEditor({ id: skill.id }) });
    if (canExport) {
      items.push({ key: 'export', label: t('skillManager.exportZip'), onClick: () => void exportZip(skill) });
    }
    if (canUninstall) {
      items.push({
        key: 'uninstall',
        label: t('skillManager.deleteServerSkill'),
        danger: true,
        onClick: () => uninstall(skill),
      });
    }
    return items;
  }

  // Looked up on each render, so a skill that is gone after a reload leaves detail undefined.
  const detail = list.value?.find(({ id }) => id === detailId);
  return (
    <>
      <SkillGrid
        variant="embedded"
        actions={
          <Button type="primary" icon={<PlusOutlined />} onClick={() => setEditor({})}>
            {t('newSkill')}
          </Button>
        }
        list={list}
        isActive={(skill) => activationOf(skill).isActive && !activationOf(skill).isDisabled}
        menuOf={menuOf}
        onOpen={({ id }) => setDetailId(id)}
        onImport={(archive) => void importZip(archive)}
      />
      <SkillDetail skill={detail} onClose={() => setDetailId(undefined)} />
      <SkillForm
        open={editor !== undefined}
        mode={editor?.id === undefined ? 'create' : 'edit'}
        initial={list.value?.find(({ id }) => id === editor?.id)}
        defaultSourceNs="user"
        onSaved={loadSkillConfigs}
        onClose={() => setEditor(undefined)}
      />
    </>
  );
}

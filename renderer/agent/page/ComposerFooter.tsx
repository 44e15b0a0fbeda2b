/*
 * Puts two controls under the composer on the desktop: the folder for the conversation and the
 * access mode. Both read the page store and change it through the workspace and access functions,
 * so a new conversation without an id is served as well. For an existing conversation the access
 * panel also lists the tools allowed so far, fetched from the agent service and held in local
 * state, and lets the user revoke them.
 */
import { CheckOutlined, DownOutlined, FolderOpenOutlined, PlusOutlined, SafetyOutlined } from '@ant-design/icons';
import { Button, type MenuProps, Radio } from 'antd';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ToolGrant } from '../../services/agent';
import { quietAgentApi } from '../../services/agent/quietApi';
import { desktopBridge } from '../../shell/core/bridge';
import { folderName, getLocalSpaceDisplayName, useLocalSpaces } from '../../shell/core/localSpaces';
import { ChoiceMenu } from '../../shell/ui/menu/ChoiceMenu';
import { ChoicePanel } from '../../shell/ui/menu/ChoicePanel';
import { ToolButton } from '../composer/parts';
import { useToolName } from '../views/message/toolNames';
import { changeAccessMode } from './state/access';
import { shownAccessMode, shownWorkspace, useAgentPage, usePageState } from './state/pageStore';
import { tellFailure } from './state/tellFailure';
import { ADD_LOCAL_SPACE_VALUE, chooseWorkspace } from './state/workspace';

/** Where agents work on this device, and what they may do there without asking. */
export function ComposerFooter() {
  // Without the desktop bridge there is no footer. The parts that use hooks are components of
  // their own, so this early return skips no hook.
  if (!desktopBridge()) return null;
  return (
    <div className="chat-sdk-composer-foot">
      <WorkspaceChoice />
      <AccessChoice />
    </div>
  );
}

function WorkspaceChoice() {
  const { t } = useTranslation('pages/dataApplication');
  const page = useAgentPage();
  // Nothing may be there yet, and then the menu still offers the current path and the entry for
  // another folder.
  const spaces = useLocalSpaces() ?? [];
  const path = usePageState(shownWorkspace);
  const isNew = usePageState((state) => !state.selectedConversationId);
  // The current folder need not be one of the local spaces. Spaces /a and /b with path /c give /a,
  // /b, /c; with path /a it is listed once; an empty path is dropped.
  const paths = [...new Set([...spaces.map((space) => space.path), path])].filter(Boolean);
  const nameOf = (folder: string) => {
    const space = spaces.find((entry) => entry.path === folder);
    // A folder outside the local spaces has no display name and is called by its folder name.
    return space ? getLocalSpaceDisplayName(space) : folderName(folder);
  };
  const items: MenuProps['items'] = [
    // The host keeps the folder of a conversation that has one.
    ...(isNew || !path ? [{ key: 'none', label: t('aiAgent.noWorkspace'), extra: !path && <CheckOutlined /> }] : []),
    ...paths.map((folder) => ({
      key: folder,
      label: nameOf(folder),
      title: folder,
      extra: folder === path && <CheckOutlined />,
    })),
    { type: 'divider' },
    { key: ADD_LOCAL_SPACE_VALUE, icon: <PlusOutlined />, label: t('aiAgent.otherFolder') },
  ];
  // The key 'none' is turned into an empty path. Other keys are passed on as they are: a folder's
  // path, or the special value for adding one. Failures are told to the user.
  return (
    <ChoiceMenu
      placement="topLeft"
      menu={{ items, onClick: ({ key }) => void chooseWorkspace(page, key === 'none' ? '' : key).catch(tellFailure) }}
    >
      <ToolButton
        label={path ? t('aiAgent.workspaceAt', { path }) : t('aiAgent.workspace')}
        icon={<FolderOpenOutlined />}
        text={path ? nameOf(path) : t('aiAgent.noWorkspace')}
      />
    </ChoiceMenu>
  );
}

function AccessChoice() {
  const { t } = useTranslation('pages/dataApplication');
  // The mode 'full' gets the warning style, so that it stands out while the panel is closed.
  const mode = usePageState(shownAccessMode);
  return (
    <ChoicePanel placement="topLeft" content={() => <AccessPanel />}>
      <ToolButton
        className={mode === 'full' ? 'warning' : ''}
        label={t('aiAgent.access')}
        icon={<SafetyOutlined />}
        text={
          <>
            {t(`aiAgent.accessMode.${mode}`)} <DownOutlined />
          </>
        }
        aria-haspopup="dialog"
      />
    </ChoicePanel>
  );
}

/**
 * The radios show the mode in the store, not the last click, and are locked while a change is
 * under way. A rejected change is swallowed here without a message.
 */
function AccessPanel() {
  const { t } = useTranslation('pages/dataApplication');
  const page = useAgentPage();
  const mode = usePageState(shownAccessMode);
  const isUpdating = usePageState((state) => state.isUpdatingAccess);
  // A new conversation has no id yet. The empty string goes along with a change of mode, and it
  // also keeps the list of grants away.
  const conversationId = usePageState((state) => state.selectedConversationId) ?? '';
  return (
    <div className="chat-sdk-access">
      <Radio.Group
        disabled={isUpdating}
        value={mode}
        onChange={({ target }) => void changeAccessMode(page, target.value, conversationId).catch(() => {})}
      >
        {(['default', 'full'] as const).map((value) => (
          <Radio key={value} value={value}>
            {t(`aiAgent.accessMode.${value}`)}
            <small>{t(`aiAgent.accessModeNote.${value}`)}</small>
          </Radio>
        ))}
      </Radio.Group>
      {conversationId && <ToolGrants conversationId={conversationId} />}
    </div>
  );
}

/** The tools that the user has allowed for the whole conversation. */
function ToolGrants({ conversationId }: { conversationId: string }) {
  const { t } = useTranslation('pages/dataApplication');
  const toolName = useToolName();
  const [grants, setGrants] = useState<ToolGrant[]>();
  useEffect(() => {
    // Turned off when the conversation changes or the panel goes, so that a late answer cannot put
    // the grants of one conversation under another.
    let isCurrent = true;
    quietAgentApi.getConversationToolGrants(conversationId).then(
      (found) => isCurrent && setGrants(found),
      () => {}, // the list stays away
    );
    return () => {
      isCurrent = false;
    };
  }, [conversationId]);
  // Undefined means not loaded, and nothing is drawn. An empty list is a real answer and gets its
  // own line of text below.
  if (!grants) return null;

  async function revoke(grant: ToolGrant) {
    try {
      await quietAgentApi.revokeConversationToolGrant(conversationId, grant.id);
      // The row goes only after the service has agreed; on failure it stays and the user is told.
      // Filtering the latest list, not the one drawn, keeps two revocations at once from bringing
      // a row back.
      setGrants((before) => before?.filter((entry) => entry !== grant));
    } catch (failure) {
      await tellFailure(failure);
    }
  }
  return (
    <section className="chat-sdk-grants">
      <h3>{t('aiAgent.grantedTools')}</h3>
      {grants.map((grant) => {
        // A grant is not a call with a status of its own, so 'done' is supplied for the name
        // lookup.
        const name = toolName({ name: grant.tool_name, status: 'done' });
        return (
          <div key={grant.id}>
            <span>{name}</span>
            <Button type="link" size="small" onClick={() => void revoke(grant)}>
              {t('aiAgent.revoke')}
            </Button>
          </div>
        );
      })}
      {!grants.length && <p>{t('aiAgent.noGrants')}</p>}
    </section>
  );
}

/*
 * Shows a script with an assistant panel beside it. The script lives in a section of the
 * authentication object that the parent owns; typing, the assistant's updates and undo each build
 * a new object and pass it to onChange. An update of the assistant also leaves a snapshot, which
 * the undo button uses up. The panel is first mounted when it is opened and from then on only
 * hidden.
 */
import { RobotOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { lazy, Suspense, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id, Json } from '../../../contracts/widget';
import { storage } from '../../../shell/core/storage';
import { CodeEditor } from '../../../shell/ui/editor/CodeEditor';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { UndoSign } from '../../../shell/ui/icons/signs';
import {
  AUTH_SCRIPT_CONFIG,
  applyAuthScriptEditorUpdate,
  getAssistantConversationStorageKey,
  type ScriptType,
  undoAuthScriptEditorUpdate,
} from './scripts';

/**
 * The agent module is loaded when the panel first renders. lazy expects a default export, so the
 * named one is wrapped.
 */
const BaseAiPanel = lazy(async () => ({ default: (await import('../../../agent')).BaseAiPanel }));

type Snapshot = NonNullable<ReturnType<typeof applyAuthScriptEditorUpdate>>['snapshot'];

interface ScriptEditorProps {
  type: ScriptType;
  /** The whole authentication: the assistant may change more than the script. */
  auth: Json;
  onChange(auth: Json): void;
  connectionId?: Id;
  /** What the assistant is told of the connection: names, and no values. */
  getContext(): Json;
}

/** A script of the authentication, with the assistant beside it, whose work can be taken back. */
export function ScriptEditor({ type, auth, onChange, connectionId, getContext }: ScriptEditorProps) {
  const { t } = useTranslation('pages/externalConnections');
  const message = useMessage();
  const workspace = useRef<HTMLDivElement>(null);
  const [panelWidth, setPanelWidth] = useState<number>();
  const [isAssisted, setAssisted] = useState(false);
  // Holds the latest update alone: the next one replaces it, and earlier ones can no longer be
  // taken back.
  const [snapshot, setSnapshot] = useState<Snapshot>();
  // Made once for each mount, so that chats about connections without a stored conversation key
  // don't share a scope.
  const [newScope] = useState(() => crypto.randomUUID());
  // Without a key the conversation is neither looked up nor remembered, and the random scope takes
  // its place.
  const conversationKey = getAssistantConversationStorageKey(connectionId, type);
  const { field } = AUTH_SCRIPT_CONFIG[type];
  // A section that doesn't exist yet counts as empty and is created by the first edit.
  const section = (auth[field] ?? {}) as Json;

  function toggle(): void {
    // Measured at the first opening, when the workspace is in the page: 1000 pixels give a panel
    // of 600. Later openings keep that number, and having one is also what mounts the panel.
    setPanelWidth((width) => width ?? Math.round((workspace.current?.clientWidth ?? 0) * 0.6));
    setAssisted(!isAssisted);
  }

  function undo(): void {
    if (!snapshot) return;
    // The undo can be refused; then the script stays as it is and the user is told. The snapshot
    // is gone in both cases, so the button disappears.
    const result = undoAuthScriptEditorUpdate(auth, snapshot);
    setSnapshot(undefined);
    if (result.reverted) onChange(result.auth);
    else message.warning(t('httpApi.undoChanged'));
  }

  return (
    <div className="yqt-connection-script">
      <header>
        <span>{t(`httpApi.scriptTypes.${type}`)}</span>
        {snapshot && (
          <Button size="small" icon={<UndoSign />} onClick={undo}>
            {t('httpApi.undoUpdate')}
          </Button>
        )}
        <Button size="small" icon={<RobotOutlined />} aria-pressed={isAssisted} onClick={toggle}>
          {t('httpApi.assistant')}
        </Button>
      </header>
      <div ref={workspace}>
        <CodeEditor
          language="python"
          height={isAssisted ? 420 : 220}
          value={String(section.script ?? '')}
          onChange={(script) => onChange({ ...auth, [field]: { ...section, script } })}
        />
        {panelWidth !== undefined && (
          <Suspense>
            <BaseAiPanel
              visible={isAssisted}
              scope="external_connection_script"
              chatScopeKey={conversationKey ?? `external-connection:${newScope}:${type}`}
              title={t('httpApi.assistant')}
              codeLanguage="python"
              scopeContext={getContext()}
              getCurrentCode={() => String(section.script ?? '')}
              initialConversationId={conversationKey ? storage.getJSON<string>(conversationKey) : null}
              onConversationIdChange={(id) => conversationKey && storage.setJSON(conversationKey, id)}
              onEditorUpdate={(update) => {
                // An update that can't be applied gives nothing, and both the script and an
                // earlier snapshot stay.
                const applied = applyAuthScriptEditorUpdate(auth, update);
                if (!applied) return;
                // The whole authentication is handed on, not just this section, because the update
                // may have touched other settings.
                onChange(applied.auth);
                setSnapshot(applied.snapshot);
              }}
              defaultWidth={panelWidth}
              minResizeWidth={320}
              onClose={() => setAssisted(false)}
            />
          </Suspense>
        )}
      </div>
    </div>
  );
}

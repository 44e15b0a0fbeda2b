/*
 * Asks for a name, a folder and what to open next, then freezes the artifact on the server as a
 * report. A wrapper gives the form a new key whenever it opens or closes, so choices and errors
 * from one use do not reach the next. Saving checks the input, freezes, reads the artifact again,
 * closes, and then reports the result and follows the chosen route. Failures leave the form open
 * with their text.
 */
import { Alert, Form, Input, Radio, TreeSelect } from 'antd';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { resolveInternalRoute } from '../../../../bridge/addresses';
import { getHtmlBiArtifactId, type HtmlBiArtifact } from '../../../agent';
import { isGiven } from '../../../kernel/records';
import { openAddress } from '../../../platform/openAddress';
import { agentApi } from '../../../services/agent';
import { reportTreeCalls } from '../../../services/reportTree';
import { failureText } from '../../../shell/core/failures';
import { feedback } from '../../../shell/core/feedback';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { toFolderTreeNodes } from '../folderTree';
import { getRuntimeError } from '../queries/errors';

interface SaveDialogProps {
  open: boolean;
  artifact: HtmlBiArtifact;
  /** Reads the page again, and tells whether it came. */
  reload(): Promise<boolean>;
  onClose(): void;
}

type Action = 'create' | 'replace';
/**
 * Also the key under which the answer's routes are looked up; a choice without a route there opens
 * nothing.
 */
type Next = 'stay' | 'preview' | 'edit';

/** Makes a report of a page: a new one, or the one from which it came. */
export function SaveDialog({ open, ...dialog }: SaveDialogProps) {
  // The count serves as the form's key. Closed at 0, it becomes 1 on opening and 2 on closing, and
  // each step mounts a form with fresh state. Setting state during render is allowed here because
  // the condition is false again on the next pass.
  const [opening, setOpening] = useState({ open, count: 0 });
  if (opening.open !== open) setOpening({ open, count: opening.count + 1 });
  return <OpenDialog key={opening.count} open={open} {...dialog} />;
}

function OpenDialog({ open, artifact, reload, onClose }: SaveDialogProps) {
  const { t } = useTranslation('pages/htmlBi');
  const { value: tree, loading } = useLoaded(open ? 'folders' : undefined, () => reportTreeCalls('bi').getTree());
  // Read at mount alone: if a reload brings an artifact with another name, what was typed stays.
  const [name, setName] = useState(artifact.name ?? '');
  // Artifacts that came from no report offer no choice of action, so for them this remains
  // "create".
  const [action, setAction] = useState<Action>('create');
  const [folder, setFolder] = useState<string>();
  const [next, setNext] = useState<Next>('stay');
  const [error, setError] = useState('');
  const cameFromReport = isGiven(artifact.report_id);
  const folders = toFolderTreeNodes(tree);
  const [root] = folders;
  // The folders arrive after the first render, so the first one is preselected here. A folder
  // already chosen wins over it.
  useEffect(() => setFolder((known) => known ?? root?.key), [root?.key]);

  const save = async (): Promise<void> => {
    const trimmed = name.trim();
    const needsFolder = action === 'create';
    if (!trimmed) return setError(t('save.noName'));
    // Replacing needs no folder, and the request then leaves out folder_id altogether.
    if (needsFolder && !isGiven(folder)) return setError(t('save.noFolder'));
    setError('');
    try {
      const { idempotent, routes } = await agentApi.freezeHtmlBiArtifact(getHtmlBiArtifactId(artifact), {
        expected_content_hash: artifact.content_hash,
        save_action: action,
        name: trimmed,
        ...(needsFolder && { folder_id: folder }),
      });
      // The report exists by now, so a failed read must not look like a failed save: the dialog
      // closes with its success message, and the missing reload is told separately.
      const isRead = await reload();
      onClose();
      feedback?.message.success(t(idempotent ? 'save.saved' : 'save.done'));
      openRoute(routes?.[next]);
      if (!isRead) feedback?.message.error(t('save.notReloaded'));
    } catch (failure) {
      // By the time that its author reads of it, the newer page is there, and can be saved.
      if (getRuntimeError(failure).code === 'content_conflict') await reload();
      // The form stays open with its input. After a conflict the reload has passed down the newer
      // artifact, so pressing save again sends the newer hash.
      setError(await failureText(failure));
    }
  };
  // Labels come from the group and the value: "edit" in the group "next" reads the text
  // "save.next.edit".
  const choices = <Value extends string>(values: readonly Value[], group: string) =>
    values.map((value) => ({ value, label: t(`save.${group}.${value}`) }));
  return (
    <BasicModal open={open} title={t('saveAs')} okText={t('save.ok')} onOk={save} onCancel={onClose} width={480}>
      <Form layout="vertical">
        {error && <Alert type="error" showIcon title={error} className="yqt-html-bi-save-error" />}
        {cameFromReport && (
          <Form.Item>
            <Radio.Group
              value={action}
              options={choices(['create', 'replace'], 'actions')}
              onChange={({ target }) => setAction(target.value)}
            />
          </Form.Item>
        )}
        <Form.Item label={t('save.name')}>
          <Input
            aria-label={t('save.name')}
            value={name}
            maxLength={100}
            onChange={({ target }) => setName(target.value)}
          />
        </Form.Item>
        {action === 'create' && (
          <Form.Item label={t('save.folder')}>
            <TreeSelect
              aria-label={t('save.folder')}
              treeData={folders}
              fieldNames={{ value: 'key', label: 'title' }}
              treeDefaultExpandAll
              value={folder}
              loading={loading}
              onChange={setFolder}
            />
          </Form.Item>
        )}
        <Form.Item label={t('save.then')}>
          <Radio.Group
            value={next}
            options={choices(['stay', 'preview', 'edit'], 'next')}
            onChange={({ target }) => setNext(target.value)}
          />
        </Form.Item>
      </Form>
    </BasicModal>
  );
}

/** Only pages of the client follow a save. */
function openRoute(route: string | undefined): void {
  // The check comes first because the URL constructor throws on what it cannot parse. Relative
  // routes are resolved against the current page.
  if (!route || !URL.canParse(route, location.href)) return;
  const { href } = new URL(route, location.href);
  if (resolveInternalRoute(href, location.href) !== undefined) openAddress(href);
}

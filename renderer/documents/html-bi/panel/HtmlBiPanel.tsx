/*
 * Shows an agent's page live in a side panel and lets it be downloaded as a picture or saved as a
 * report. The subject handed in and the record read last are merged into one artifact, from which
 * the document, the resource and the title follow. When the runtime or the save dialog meets a
 * content conflict, both call the same reload, whose result goes through that merge and so reaches
 * everything below.
 */
import { FileTextOutlined } from '@ant-design/icons';
import { Alert, Button } from 'antd';
import { useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  ArtifactPage,
  getHtmlBiArtifactId,
  type HtmlBiArtifact,
  mergeConversationHtmlBiArtifacts,
  SidePanel,
  useChatContext,
} from '../../../agent';
import { downloadBlob, sanitizeFileName } from '../../../platform/download';
import { agentApi } from '../../../services/agent';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { storage } from '../../../shell/core/storage';
import type { SideViewProps } from '../../../shell/ui/agentParts';
import { SaveSign } from '../../../shell/ui/icons/signs';
import { HtmlBiRuntime, type HtmlBiRuntimeHandle } from '../page/HtmlBiRuntime';
import { readDocument } from '../readDocument';
import { SaveDialog } from './SaveDialog';
import './panel.css';

/** A page that an agent has built, beside its conversation. From here it becomes a report. */
export default function HtmlBiPanel({ subject, message: _message, ...frame }: SideViewProps<HtmlBiArtifact>) {
  const { t } = useTranslation('pages/htmlBi');
  const { hasFeature } = useFeaturePermission();
  const { config } = useChatContext();
  const runtime = useRef<HtmlBiRuntimeHandle>(null);
  // Stays undefined until a reload succeeds. It is merged with the subject, not put in its place,
  // and if the merge yields nothing, the subject itself is used.
  const [read, setRead] = useState<unknown>();
  const [isSaving, setSaving] = useState(false);
  /** The agent may go on with it, and so may the server. */
  const [artifact = subject] = mergeConversationHtmlBiArtifacts([subject], [read], { includeDiscarded: true });
  const id = getHtmlBiArtifactId(artifact);
  const { content_hash: hash, document: written } = artifact;
  // Each copy of the record has the same document while its hash is.
  const document = useMemo(() => readDocument(written), [id, hash, written === undefined]);
  // Keeps one object from render to render until the id or the hash changes, so a mere rerender
  // does not look like another resource.
  const resource = useMemo(() => ({ type: 'artifact' as const, id, content_hash: hash }), [id, hash]);
  // Has to stay below every hook: React needs the same hooks in the same order, whether or not
  // there is a document.
  if (!document) return <ArtifactPage subject={artifact} {...frame} />;

  const title = artifact.name || t('unnamed');
  // A failed request becomes false instead of a rejection, and the record known before stays on
  // show. Callers can therefore await this without a catch of their own.
  const reload = async () => {
    const latest = await agentApi.getArtifact(id).catch(() => undefined);
    if (latest) setRead({ ...latest, type: 'html_bi_artifact' });
    return latest !== undefined;
  };
  const download = async () => {
    // Without a mounted runtime, or when the capture yields nothing, no file is written.
    const picture = await runtime.current?.capture('png');
    if (picture) downloadBlob(picture.file, `${sanitizeFileName(title)}.png`);
  };
  // Whoever reads an embedded conversation is logged in nowhere: the chat speaks for him.
  const isGuest = !storage.get('token');
  const maySave = !isGuest && hasFeature('f_document_add');
  const save = maySave && (
    <Button size="small" type="primary" icon={<SaveSign />} onClick={() => setSaving(true)}>
      {t('saveAs')}
    </Button>
  );
  return (
    <SidePanel
      {...frame}
      icon={<FileTextOutlined aria-hidden />}
      title={title}
      actions={save}
      onDownload={() => void download()}
    >
      <div className="yqt-html-bi-artifact">
        {artifact.needs_regeneration === true && <Alert banner type="warning" title={t('needsRegeneration')} />}
        <HtmlBiRuntime
          ref={runtime}
          document={document}
          resource={resource}
          title={title}
          authorization={isGuest ? config.serverAuthHeaders?.Authorization : undefined}
          onError={({ code }) => code === 'content_conflict' && void reload()}
        />
      </div>
      <SaveDialog open={isSaving} artifact={artifact} reload={reload} onClose={() => setSaving(false)} />
    </SidePanel>
  );
}

import { InboxOutlined, ReloadOutlined, SettingOutlined } from '@ant-design/icons';
import { Button, Progress, Tag, Upload } from 'antd';
import { useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { getFileIcon } from '../../../agent';
import type { Say } from '../../../locales/texts';
import type { KnowledgeBase } from '../../../services/agent/knowledge';
import { quietAgentApi } from '../../../services/agent/quietApi';
import type { Id } from '../../../services/agent/request';
import { failureText, hasEndedInFault, isUnanswered } from '../../../shell/core/failures';
import { dropLeftWork, leaveOnExpiry, readLeftWork } from '../../../shell/core/leftWork';
import { showConfirm, showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import { useMessage, useModal } from '../../../shell/ui/feedback/ContextHolderProvier';
import { formatFileSize } from '../../../shell/ui/files/fileEntries';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { StatusTag } from '../../../shell/ui/list/StatusTag';
import { useLocalTableData } from '../../../shell/ui/list/useLocalTableData';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { useTold } from '../../parts/useTold';
import type { BaseViewProps } from '../BaseView';
import { AssetsDrawer } from './AssetsDrawer';
import { DocumentPreview } from './DocumentPreview';
import {
  type DocumentRow,
  hasVision,
  isImageDocument,
  isUnderWay,
  isUnfinished,
  normalizeDoc,
  STATUS_TONES,
  VISION_TEXTS,
  VISION_TONES,
} from './documents';
import { freshReader } from './freshReader';
import { readDocuments } from './readDocuments';
import { sendDocument } from './sendDocument';
import { UploadQueue } from './UploadQueue';

const AUTO_REFRESH_INTERVAL = 3000;
const NO_ROWS: DocumentRow[] = [];

const hasReason = ({ status }: DocumentRow) => status === 'failed' || status === 'unknown';

interface ChunkSettings {
  chunk_size?: number;
  chunk_overlap?: number;
}

/** The documents of a knowledge base, and how far each is. */
export function DocumentsTab({ kbId, kbDetail, canEdit, canUpload, canDelete, onRefresh }: BaseViewProps) {
  const { t } = useTranslation(['pages/knowledgeBase', 'common']);
  const message = useMessage();
  const modal = useModal();
  const told = useTold();
  const documents = useLoaded(kbId, async (id) => (await readDocuments(id)).map(normalizeDoc));
  const { value: stored = NO_ROWS, loading, hasFailed, reload, update } = documents;
  const [previewed, setPreviewed] = useState<DocumentRow>();
  const [assetsOf, setAssetsOf] = useState<DocumentRow>();

  const known = useRef(documents.value);
  known.current = documents.value;

  /** Without a sign of it in the table. */
  const [{ poll, readAfterChange: fetchDocs }] = useState(() =>
    freshReader(
      () => readDocuments(kbId, { isQuiet: true }).catch(() => undefined),
      (found) => update(() => found.map(normalizeDoc)),
    ),
  );
  const [uploads] = useState(
    () =>
      new UploadQueue(async (file) => {
        let row: DocumentRow;
        try {
          row = await sendDocument(kbId, file, known.current);
        } catch (failure) {
          if (isUnanswered(failure) && !hasEndedInFault(failure)) {
            message.warning({ key: 'knowledge-upload-failed', content: t('uploadUnanswered') });
            return { status: 'unknown', reason: t('uploadUnanswered') };
          }
          const refusal = await failureText(failure, '');
          const reason = refusal ? t('uploadRefused', { reason: refusal }) : t('shangchuanshibai');
          message.error({ key: 'knowledge-upload-failed', content: reason });
          return { status: 'failed', reason };
        }
        update((rows) => [row, ...rows.filter(({ id }) => id !== row.id)]);
        // One after the other in one place: fifty at once would cover the page.
        message.success({ key: 'knowledge-upload', content: t('shangchuanchenggong', { name: file.name }) });
        void fetchDocs();
        onRefresh();
        return undefined;
      }),
  );
  useEffect(() => {
    const place = `uploads ${kbId}`;
    uploads.takeUp((readLeftWork(place) ?? []) as DocumentRow[]);
    dropLeftWork(place);
    return leaveOnExpiry(place, (isEnd) => {
      const rows = isEnd ? uploads.leave(t('uploadUnanswered')) : [];
      return rows.length ? rows : undefined;
    });
  }, [kbId, uploads]);
  const pending = useSyncExternalStore(uploads.subscribe, uploads.getSnapshot);
  const rows = useMemo(() => [...pending, ...stored], [pending, stored]);

  const hasUnfinished = stored.some(isUnfinished);
  useEffect(() => {
    if (!hasUnfinished) return;
    const timer = setInterval(() => {
      if (document.visibilityState === 'visible') void poll();
    }, AUTO_REFRESH_INTERVAL);
    return () => clearInterval(timer);
  }, [hasUnfinished, poll]);

  function add(file: File): void {
    if (isImageDocument(file.name) && !hasVision(kbDetail)) message.error(t('imageDocumentRequiresVision'));
    else uploads.add(file);
  }

  const actions = useMemo<TableAction<DocumentRow>[]>(() => {
    const isPending = ({ localUploadKey }: DocumentRow) => localUploadKey !== undefined;
    const isDismissible = (row: DocumentRow) => isPending(row) && hasReason(row);
    return [
      {
        key: 'assets',
        label: t('assets.show'),
        hidden: (row) => isPending(row) || !row.asset_count,
        onClick: setAssetsOf,
      },
      {
        key: 'reprocess',
        label: t('chongxinchuli'),
        hidden: (row) => !canEdit || isPending(row) || isUnderWay(row),
        async onClick({ id }) {
          await told(() => quietAgentApi.reprocessDocument(id), { failure: t('caozuoshibai') });
          await fetchDocs();
        },
      },
      {
        key: 'dismiss',
        label: t('dismiss'),
        hidden: (row) => !isDismissible(row),
        onClick: ({ localUploadKey }) => uploads.dismiss(localUploadKey ?? ''),
      },
      {
        key: 'delete',
        label: t('common:shanchu'),
        danger: true,
        hidden: (row) => !canDelete || isPending(row),
        onClick: ({ id, name }) =>
          showDeleteConfirm({
            itemName: name,
            async onOk() {
              await told(() => quietAgentApi.deleteDocument(id), { success: t('common:shanchuchenggong') });
              await fetchDocs();
              onRefresh();
            },
          }),
      },
    ];
  }, [t, told, canEdit, canDelete, fetchDocs, uploads]);

  const { dataLayer } = useLocalTableData(rows);
  const list = useModernListPage({
    columns: useMemo(
      () =>
        documentColumns(t, {
          onPreview: setPreviewed,
          onShowReason({ status, error_msg: content }) {
            if (status === 'unknown') modal.warning({ title: t('statuses.unknown'), content });
            else modal.error({ title: t('chulifailed'), content });
          },
        }),
      [t, modal],
    ),
    queryConditions: useMemo(() => [{ key: 'name', label: t('wendangmingcheng') }], [t]),
    storageKey: 'knowledge-documents-visible-columns-v1',
    lockedKeys: ['name'],
    actionColumnWidth: 190,
    dataLayer: useMemo(
      () => ({ ...dataLayer, loading: (loading && !stored.length) || dataLayer.loading, hasFailed, refresh: reload }),
      [dataLayer, loading, stored.length, hasFailed, reload],
    ),
  });

  return (
    <ModernListLayout variant="embedded" flat {...list.layoutProps}>
      {(canUpload || canEdit) && (
        <div className="yqt-knowledge-upload">
          {canUpload && (
            <Upload.Dragger
              multiple
              showUploadList={false}
              beforeUpload={(file) => {
                add(file);
                return false;
              }}
            >
              <InboxOutlined /> {t('uploadHint')}
            </Upload.Dragger>
          )}
          {canEdit && <ChunkSettingsButton base={kbDetail} kbId={kbId} onSaved={onRefresh} onRebuilt={fetchDocs} />}
        </div>
      )}
      <DynamicTable {...list.tableProps} actions={actions} />
      <DocumentPreview document={previewed} onClose={() => setPreviewed(undefined)} />
      <AssetsDrawer
        document={assetsOf}
        canEdit={canEdit}
        onClose={() => setAssetsOf(undefined)}
        onAnalysed={() => {
          void fetchDocs();
          onRefresh();
        }}
      />
    </ModernListLayout>
  );
}

interface ColumnOptions {
  onPreview(row: DocumentRow): void;
  onShowReason(row: DocumentRow): void;
}

type Translate = Say<'pages/knowledgeBase'>;

const extensionOf = (name: string) => name.split('.').at(-1)?.toLowerCase() ?? '';

function documentColumns(t: Translate, { onPreview, onShowReason }: ColumnOptions): DynamicColumn<DocumentRow>[] {
  const count = (value: unknown) => (typeof value === 'number' ? value.toLocaleString() : '—');
  return [
    {
      key: 'name',
      title: t('wendangmingcheng'),
      dataIndex: 'name',
      width: 240,
      sorter: true,
      render: (name, row) => (
        <span className="yqt-knowledge-name">
          {getFileIcon(extensionOf(row.name))}
          <button
            type="button"
            className="yqt-admin-link"
            title={row.name}
            disabled={row.localUploadKey !== undefined}
            onClick={() => onPreview(row)}
          >
            {name as string}
          </button>
          {row.asset_count > 0 && <Tag color="blue">{t('assetCount', { count: row.asset_count })}</Tag>}
        </span>
      ),
    },
    {
      key: 'size',
      title: t('daxiao'),
      dataIndex: 'size',
      width: 84,
      sorter: true,
      render: (size) => formatFileSize(size as number) || '0 B',
    },
    { key: 'segment_count', title: t('fenduan'), dataIndex: 'segment_count', width: 74, sorter: true, render: count },
    { key: 'char_count', title: t('zifushu'), dataIndex: 'char_count', width: 84, sorter: true, render: count },
    {
      key: 'status',
      title: t('chulizhuangtai'),
      dataIndex: 'status',
      width: 150,
      sorter: true,
      render: (_value, row) => (
        <span className="yqt-knowledge-status">
          <StatusTag type={STATUS_TONES[row.status]}>{t(`statuses.${row.status}`)}</StatusTag>
          {isUnderWay(row) && <Progress percent={row.progress} size="small" showInfo={false} />}
          {hasReason(row) && row.error_msg && (
            <button type="button" className="yqt-admin-link" onClick={() => onShowReason(row)}>
              {t('chakanyuanyin')}
            </button>
          )}
        </span>
      ),
    },
    {
      key: 'vision_status',
      title: t('visionStatus'),
      dataIndex: 'vision_status',
      width: 120,
      render: (status, row) => {
        const known = VISION_TEXTS[String(status)];
        return (
          <StatusTag type={VISION_TONES[String(status)]}>
            {known ? t(known) : String(status)}
            {row.vision_asset_count !== 0 && ` ${row.vision_asset_count}`}
          </StatusTag>
        );
      },
    },
    { key: 'upload_time', title: t('shangchuanshijian'), dataIndex: 'upload_time', width: 140, sorter: true },
  ];
}

interface ChunkSettingsProps {
  kbId: Id;
  base?: KnowledgeBase;
  onSaved(): void;
  onRebuilt(): unknown;
}

const chunkSettingsOf = (base?: KnowledgeBase): ChunkSettings => ({
  chunk_size: base?.chunk_size,
  chunk_overlap: base?.chunk_overlap,
});

/** How documents are cut up. Those that are there keep their pieces until the base is built anew. */
function ChunkSettingsButton({ kbId, base, onSaved, onRebuilt }: ChunkSettingsProps) {
  const { t } = useTranslation(['pages/knowledgeBase', 'common']);
  const told = useTold();
  const rebuild = () =>
    showConfirm({
      title: t('rebuild.title'),
      content: t('rebuild.content'),
      okText: t('rebuild.ok'),
      async onOk() {
        await told(() => quietAgentApi.rebuildKnowledgeBase(kbId), {
          success: t('rebuild.begun'),
          failure: t('caozuoshibai'),
        });
        await onRebuilt();
      },
    });
  const editor = useBasicModal({
    async onOk(settings: ChunkSettings) {
      const change = async () => {
        const kept = await saveChanges({
          record: `pieces of ${kbId}`,
          known: chunkSettingsOf(base),
          value: settings,
          read: () => quietAgentApi.getKnowledgeBase(kbId),
          partsOf: chunkSettingsOf,
          write: (changes) => quietAgentApi.updateKnowledgeBase(kbId, changes),
          nameOf: { chunk_size: t('chunk.size'), chunk_overlap: t('chunk.overlap') },
        });
        return kept !== undefined;
      };
      const isSaved = await told(change, { success: t('common:baocunchenggong'), failure: t('caozuoshibai') });
      if (!isSaved) return false;
      onSaved();
      rebuild();
      return true;
    },
  });
  const fields = useMemo<SettingsField<ChunkSettings>[]>(
    () => [
      { name: 'chunk_size', label: t('chunk.size'), type: 'inputNumber', extraProps: { min: 50, precision: 0 } },
      {
        name: 'chunk_overlap',
        label: t('chunk.overlap'),
        type: 'inputNumber',
        extraProps: { min: 0, precision: 0 },
        dependencies: ['chunk_size'],
        rules: [
          ({ getFieldValue }) => ({
            async validator(_rule, overlap?: number | null) {
              const size: number | null | undefined = getFieldValue('chunk_size');
              const isFine = typeof overlap !== 'number' || typeof size !== 'number' || overlap < size;
              if (!isFine) throw new Error(t('overlapLessThanChunkSize'));
            },
          }),
        ],
      },
    ],
    [t],
  );
  return (
    <>
      <Button icon={<SettingOutlined />} onClick={editor.show}>
        {t('chunk.title')}
      </Button>
      <Button icon={<ReloadOutlined />} onClick={rebuild}>
        {t('rebuild.ok')}
      </Button>
      <FormModal<ChunkSettings>
        title={t('chunk.title')}
        fields={fields}
        formData={chunkSettingsOf(base)}
        {...editor.modalProps}
      />
    </>
  );
}

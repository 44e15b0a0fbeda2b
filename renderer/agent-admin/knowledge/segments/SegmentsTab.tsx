/*
 * Shows the segments of a knowledge base as a table, filtered by text, document and status, and
 * lets those who may edit add, change, switch and delete them. The filter goes through
 * segmentQuery into the fixed parameters of the table, and from there into the request for a page.
 * One form serves adding and editing: `edited` holds the segment being edited and is undefined for
 * a new one, so it is set whenever the form is opened. Changes are written to the server and shown
 * by reading the list again, not by altering rows in place.
 */
import { PlusOutlined } from '@ant-design/icons';
import { Button, Select, Switch } from 'antd';
import { useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../../services/agent';
import type { ChunkQuery } from '../../../services/agent/knowledge';
import { quietAgentApi } from '../../../services/agent/quietApi';
import type { Id } from '../../../services/agent/request';
import { listText } from '../../../shell/core/translations';
import { showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRuns } from '../../../shell/ui/hooks/useSingleRun';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { SearchFilter } from '../../../shell/ui/list/SearchFilter';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { useTableData } from '../../../shell/ui/list/useTableData';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { useTold } from '../../parts/useTold';
import { normalizeDoc } from '../documents/documents';
import { readDocuments } from '../documents/readDocuments';
import { type SegmentFilter, type SegmentRow, segmentQuery, toSegment } from './segments';

const PAGE_SIZE = 20;
const SEARCH_DELAY_MS = 400;
/**
 * Asked for as the size of a single page, so that readPiece can look for its segment in one
 * answer.
 */
const MOST_SEGMENTS = 10_000;

/**
 * The document counts only when a segment is added; saving an edited one sends just the content.
 */
interface SegmentForm {
  document: Id;
  content: string;
}

/** The pieces into which the documents of a base were cut. */
export function SegmentsTab({ kbId, canEdit }: { kbId: Id; canEdit: boolean }) {
  const { t } = useTranslation(['pages/knowledgeBase', 'common']);
  const told = useTold();
  const [filter, setFilter] = useState<SegmentFilter>({});
  const [search, setSearch] = useState('');
  // Each change of the search text starts the wait anew: changes at 0 and 300 ms lead to one new
  // filter, at 700 ms. The filter is updated from its latest value, so a document or status chosen
  // during the wait is not lost.
  useEffect(() => {
    const timer = setTimeout(() => setFilter((shown) => ({ ...shown, search })), SEARCH_DELAY_MS);
    return () => clearTimeout(timer);
  }, [search]);
  const { value: documents } = useLoaded(kbId, (id) => readDocuments(id));
  // normalizeDoc settles which of the possible name fields is used, so the names here match those
  // of the document rows.
  const documentOptions = useMemo(
    () => (documents ?? []).map(normalizeDoc).map(({ id, name }) => ({ value: id, label: name })),
    [documents],
  );
  // The filter enters as fixed parameters, next to what the table itself adds to a query.
  const { dataLayer } = useTableData<SegmentRow>({
    pageSize: PAGE_SIZE,
    fixedParams: segmentQuery(kbId, filter),
    // The ordering is taken out of the query and not sent; everything else is passed on.
    async request({ ordering: _unsorted, ...query }) {
      const { results, count } = await agentApi.getDocumentChunkList(query as unknown as ChunkQuery);
      return { results: results.map(toSegment), count };
    },
  });
  const { refresh } = dataLayer;
  const [switching, run] = useSingleRuns();
  const [edited, setEdited] = useState<SegmentRow>();

  /** The server gives no single piece, only those of a document. */
  async function readPiece({ id, source_doc_id, content }: SegmentRow): Promise<{ content?: string }> {
    const { results } = await quietAgentApi.getDocumentChunkList({
      ...{ knowledge_base: kbId, document: source_doc_id, p: 1, count: MOST_SEGMENTS },
    });
    // If the segment is not in the answer, the content that the row already has is given back in
    // its place.
    return results.find((one) => one.id === id) ?? { content };
  }
  // Hands saveChanges the content as the row had it, the new content, and the ways to read and
  // write it. The result is true only if saveChanges gave something back.
  const change = async (segment: SegmentRow, content: string) => {
    const kept = await saveChanges({
      record: `piece ${segment.id}`,
      known: { content: segment.content },
      value: { content },
      // Reads the segment from the server, as the row in the table may be older than what is
      // stored there.
      read: () => readPiece(segment),
      // A missing content is compared as an empty text.
      partsOf: (piece) => ({ content: piece.content ?? '' }),
      write: () => quietAgentApi.updateDocumentChunk(segment.id, { content }),
      nameOf: { content: t('segment.content') },
    });
    return kept !== undefined;
  };

  const editor = useBasicModal({
    // `edited` decides between changing and adding, and also which success message is shown. The
    // list is read again only after a save, and the result goes back to the dialog.
    async onOk({ document, content }: SegmentForm) {
      const isSaved = await told(
        () => (edited ? change(edited, content) : quietAgentApi.addDocumentChunk({ document, content })),
        { success: t(edited ? 'common:baocunchenggong' : 'fenduanyitianjia'), failure: t('caozuoshibai') },
      );
      if (isSaved) await refresh();
      return isSaved;
    },
  });
  const { show } = editor;
  const actions = useMemo<TableAction<SegmentRow>[]>(
    () => [
      {
        key: 'edit',
        label: t(canEdit ? 'common:bianji' : 'common:chakan'),
        // Without the right to edit, the same action is labelled as viewing and opens the same
        // form with its text read-only.
        onClick(segment) {
          // The form takes its data and title from `edited`, so this has to name the clicked
          // segment when the dialog opens.
          setEdited(segment);
          show();
        },
      },
      {
        key: 'delete',
        label: t('common:shanchu'),
        danger: true,
        hidden: () => !canEdit,
        onClick: ({ id, index }) =>
          showDeleteConfirm({
            itemName: `#${index}`,
            // The list is read again without looking at what `told` gives back, unlike in the
            // editor, where a refresh depends on it.
            async onOk() {
              await told(() => quietAgentApi.deleteDocumentChunk(id), { success: t('common:shanchuchenggong') });
              await refresh();
            },
          }),
      },
    ],
    [t, told, canEdit, refresh],
  );
  // Runs under the id of the segment as text, the same key by which the switch looks up whether to
  // show itself as loading.
  const toggle = useMemo(
    () => (segment: SegmentRow, isOn: boolean) =>
      run(String(segment.id), async () => {
        await told(() => quietAgentApi.toggleDocumentChunk(segment.id, isOn), { failure: t('caozuoshibai') });
        // The switch shows `enabled` of its row and keeps no state of its own, so it moves only
        // once the list has been read again.
        await refresh();
      }),
    [t, told, refresh],
  );

  const list = useModernListPage({
    columns: useMemo<DynamicColumn<SegmentRow>[]>(
      () => [
        { key: 'index', title: '#', dataIndex: 'index', width: 60 },
        { key: 'content', title: t('segment.content'), dataIndex: 'content', width: 420 },
        { key: 'source_name', title: t('segment.source'), dataIndex: 'source_name', width: 180 },
        {
          key: 'source_page',
          title: t('segment.page'),
          dataIndex: 'source_page',
          width: 70,
          // A segment without a page gets an empty cell rather than the word undefined, while a
          // page 0 would still show as 0.
          render: (page) => String(page ?? ''),
        },
        {
          key: 'keywords',
          title: t('segment.keywords'),
          dataIndex: 'keywords',
          width: 120,
          render: (_value, { keywords }) => listText(keywords),
        },
        { key: 'char_count', title: t('zifushu'), dataIndex: 'char_count', width: 80 },
        {
          key: 'enabled',
          title: t('segment.enabled'),
          dataIndex: 'enabled',
          width: 70,
          // `next` is the state that is wanted and goes to the server as it is; it is not worked
          // out from the row, which may be old.
          render: (isOn, segment) => (
            <Switch
              size="small"
              checked={Boolean(isOn)}
              disabled={!canEdit}
              loading={switching.has(String(segment.id))}
              aria-label={`${t('segment.enabled')} #${segment.index}`}
              onChange={(next) => void toggle(segment, next)}
            />
          ),
        },
      ],
      [t, canEdit, switching, toggle],
    ),
    storageKey: 'knowledge-segments-visible-columns-v1',
    lockedKeys: ['content'],
    actionColumnWidth: 120,
    dataLayer,
  });
  // The document can be chosen only for a new segment. For an existing one the field is locked,
  // since saving would not send it.
  const fields = useMemo<SettingsField<SegmentForm>[]>(
    () => [
      {
        name: 'document',
        label: t('segment.source'),
        type: 'select',
        options: documentOptions,
        rules: [{ required: true, message: t('segment.sourceRequired') }],
        extraProps: { disabled: edited !== undefined, showSearch: { optionFilterProp: 'label' } },
      },
      {
        name: 'content',
        label: t('segment.content'),
        type: 'textarea',
        rules: [{ required: true, whitespace: true, message: t('qingshurufenduanneirong') }],
        extraProps: { rows: 10, readOnly: !canEdit },
      },
    ],
    [t, documentOptions, edited, canEdit],
  );

  // The form's record id joins the base with the segment, or with the word new, so that each has
  // its own. A new segment starts with the document that the filter has chosen, if there is one.
  return (
    <ModernListLayout
      variant="embedded"
      flat
      {...list.layoutProps}
      filterBar={
        <div className="yqt-knowledge-filters">
          <SearchFilter placeholder={t('segment.search')} onSearch={setSearch} />
          <Select
            allowClear
            showSearch={{ optionFilterProp: 'label' }}
            placeholder={t('segment.source')}
            options={documentOptions}
            value={filter.document}
            onChange={(document?: Id) => setFilter({ ...filter, document })}
          />
          <Select
            allowClear
            placeholder={t('segment.status')}
            options={['enabled', 'disabled'].map((value) => ({ value, label: t(`segment.${value}`) }))}
            value={filter.status}
            onChange={(status?: string) => setFilter({ ...filter, status })}
          />
          {canEdit && (
            <Button
              icon={<PlusOutlined />}
              onClick={() => {
                // Forgets the segment that was edited last. Otherwise the form would open with its
                // content, and saving would overwrite it instead of adding a new one.
                setEdited(undefined);
                show();
              }}
            >
              {t('segment.add')}
            </Button>
          )}
        </div>
      }
    >
      <DynamicTable {...list.tableProps} actions={actions} />
      <FormModal<SegmentForm>
        title={t(edited ? 'segment.edit' : 'segment.add')}
        width={680}
        fields={fields}
        recordId={`${kbId} ${edited?.id ?? 'new'}`}
        formData={useMemo(
          () => (edited ? { document: edited.source_doc_id, content: edited.content } : { document: filter.document }),
          [edited, filter.document],
        )}
        {...editor.modalProps}
      />
    </ModernListLayout>
  );
}

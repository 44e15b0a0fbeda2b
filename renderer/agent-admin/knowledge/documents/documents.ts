/** The documents of a knowledge base as rows, and how far each is. */
import type { TextKey } from '../../../locales/texts';
import type { KnowledgeBase, KnowledgeDocument } from '../../../services/agent/knowledge';
import type { Id } from '../../../services/agent/request';

type ServerStatus = 'queued' | 'parsing' | 'splitting' | 'embedding' | 'ready' | 'failed' | 'cancelled';
/** Of a file without an answer it is unknown whether the server has it. */
export type DocumentStatus = ServerStatus | 'unknown';

export interface DocumentRow {
  id: Id;
  name: string;
  format: string;
  size: number;
  segment_count?: number;
  char_count?: number;
  status: DocumentStatus;
  progress: number;
  error_msg: string;
  upload_time: string;
  vision_status: string;
  asset_count: number;
  vision_asset_count: number;
  /** Of a file that is not on the server yet. */
  localUploadKey?: string;
}

/** By the server's status code. */
const STATUS_KEYS: ServerStatus[] = ['queued', 'parsing', 'splitting', 'embedding', 'ready', 'failed', 'cancelled'];
/** The stages of a running job, which have the same names. */
const JOB_STAGES: DocumentStatus[] = ['parsing', 'splitting', 'embedding'];

const STAGE_PROGRESS: Record<DocumentStatus, number> = {
  queued: 5,
  parsing: 30,
  splitting: 55,
  embedding: 80,
  ready: 100,
  failed: 100,
  cancelled: 0,
  unknown: 100,
};

export const STATUS_TONES: Record<DocumentStatus, string | undefined> = {
  queued: undefined,
  parsing: 'info',
  splitting: 'info',
  embedding: 'info',
  ready: 'success',
  failed: 'error',
  cancelled: undefined,
  unknown: 'warning',
};

/** These are on their way, and show how far. */
const PROGRESS_STATUSES: ReadonlySet<DocumentStatus> = new Set(['queued', ...JOB_STAGES]);
export const isUnderWay = ({ status }: Pick<DocumentRow, 'status'>): boolean => PROGRESS_STATUSES.has(status);
/** Its pictures may still be looked at when its text is ready. */
export const isUnfinished = (row: Pick<DocumentRow, 'status' | 'vision_status'>): boolean =>
  isUnderWay(row) || row.vision_status === 'pending' || row.vision_status === 'processing';

export const VISION_TONES: Record<string, string | undefined> = {
  pending: 'info',
  processing: 'info',
  partial: 'warning',
  ready: 'success',
  failed: 'error',
};
export const VISION_TEXTS: Record<string, TextKey<'pages/knowledgeBase'> | undefined> = {
  not_required: 'visionNotRequired',
  pending: 'visionPending',
  processing: 'visionProcessing',
  partial: 'visionPartial',
  ready: 'visionReady',
  failed: 'visionFailed',
};

/** The state of the job comes first, then the document's own. */
export function getProcessingStatus(
  { processing_job_status: job, processing_stage: stage }: Partial<KnowledgeDocument>,
  code: number,
): DocumentStatus {
  if (job === 'queued' || job === 'failed' || job === 'cancelled') return job;
  if (job === 'running') return JOB_STAGES.find((known) => known === stage) ?? 'queued';
  return STATUS_KEYS[code] ?? 'queued';
}

export function normalizeDoc(document: KnowledgeDocument): DocumentRow {
  const status = getProcessingStatus(document, Number(document.status));
  return {
    id: document.id,
    name: document.file_name || document.name || '',
    format: document.file_type ?? '',
    size: document.file_size ?? 0,
    segment_count: document.chunk_count,
    char_count: document.char_count,
    status,
    progress: STAGE_PROGRESS[status],
    error_msg: document.processing_error_message || document.error_message || '',
    // As the server wrote it, whatever the time zone.
    upload_time: (document.created_at || document.create_time || '').replace('T', ' ').slice(0, 16),
    vision_status: document.vision_status || 'not_required',
    asset_count: document.asset_count ?? 0,
    vision_asset_count: document.vision_asset_count ?? 0,
  };
}

export const uploadKeyOf = ({ name, size, lastModified }: File): string => `${name}-${size}-${lastModified}`;

export const createPendingUploadDoc = (file: File, status: DocumentStatus = 'queued', error = ''): DocumentRow => ({
  id: `upload-${uploadKeyOf(file)}`,
  name: file.name,
  format: file.name.split('.').at(-1) ?? '',
  size: file.size,
  status,
  progress: STAGE_PROGRESS[status],
  error_msg: error,
  upload_time: '',
  vision_status: 'not_required',
  asset_count: 0,
  vision_asset_count: 0,
  localUploadKey: uploadKeyOf(file),
});

const IMAGE_DOCUMENT_EXTENSIONS = ['png', 'jpg', 'jpeg', 'gif', 'webp', 'bmp'];

export const isImageDocument = (name: string): boolean =>
  IMAGE_DOCUMENT_EXTENSIONS.includes(name.split('.').at(-1)?.toLowerCase() ?? '');

export const hasVision = (base: Partial<KnowledgeBase> | undefined): boolean =>
  base?.vision_enabled === true && base.vision_strategy !== 'off' && Boolean(base.vision_model);

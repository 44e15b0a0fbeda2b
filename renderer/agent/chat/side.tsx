/** What stands beside a conversation: a tool's details, a file, a page of an answer or one that an agent built. */
import { FileTextOutlined } from '@ant-design/icons';
import { type CSSProperties, Suspense, useCallback, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type SideViewProps as ArtifactViewProps, getSideView } from '../../shell/ui/agentParts';
import {
  getHtmlBiArtifactId,
  getHtmlBiArtifactsFromMessage,
  getLatestHtmlBiArtifact,
  mergeConversationHtmlBiArtifacts,
} from '../core/artifacts';
import type { FileLink, HtmlBiArtifact, Message, ToolRecord } from '../core/types';
import { downloadHtmlFile } from '../views/answer/downloads';
import { SandboxedHtml } from '../views/answer/SandboxedHtml';
import type { FilePlace } from '../views/files/FileContent';
import { FilePreviewPanel } from '../views/files/FilePreviewPanel';
import { extractReportTitle } from '../views/message/messageInfo';
import { SidePanel } from '../views/SidePanel';
import { ToolDetailPanel } from '../views/tool/ToolDetailPanel';
import { useDragWidth } from './useDragWidth';
import './side.css';

export type Side =
  | { kind: 'tool'; tool: ToolRecord }
  | { kind: 'file'; file: FileLink; place?: FilePlace }
  | { kind: 'segment'; message: Message; segmentIndex: number }
  | { kind: 'html_bi'; message?: Message; artifact: HtmlBiArtifact };

/** At most one thing stands there: whatever opens takes the place of what was open. */
export function useSide() {
  // Both values share one state, so opening something and leaving the maximized size happen in one
  // update: a file opened over a maximized tool starts at normal width.
  const [state, setState] = useState<{ side?: Side; isMaximized: boolean }>({ isMaximized: false });
  const open = useCallback((side: Side | undefined) => setState({ side, isMaximized: false }), []);
  const close = useCallback(() => open(undefined), [open]);
  const toggleMaximize = useCallback(
    () => setState((current) => ({ ...current, isMaximized: !current.isMaximized })),
    [],
  );
  // The object keeps its identity until the state changes, so it can stand in dependency lists.
  return useMemo(() => ({ ...state, open, close, toggleMaximize }), [state, open, close, toggleMaximize]);
}

export type SideState = ReturnType<typeof useSide>;

/** What a click on an artifact's card opens; nothing for one that was discarded. */
export function findArtifactToOpen(
  { message, artifact }: { message?: Message; artifact?: HtmlBiArtifact },
  messages: readonly Message[],
  conversationArtifacts: readonly HtmlBiArtifact[],
): HtmlBiArtifact | undefined {
  // A card may give only its message; the latest artifact of that message then counts as the
  // clicked one.
  const chosen = artifact ?? getLatestHtmlBiArtifact(message);
  const id = getHtmlBiArtifactId(chosen);
  if (!id) return undefined;
  // The merged copy goes before the clicked one, which may be older than what the conversation
  // knows by now.
  const known = mergeConversationHtmlBiArtifacts(
    messages.flatMap(getHtmlBiArtifactsFromMessage),
    conversationArtifacts,
  ).find((entry) => entry.id === id);
  // This matters only when the merge has no entry for the id. A record with status 'discarded'
  // then opens nothing, while an id without such a record opens the copy that was clicked.
  const isDiscarded = conversationArtifacts.some((entry) => entry.id === id && entry.status === 'discarded');
  return known ?? (isDiscarded ? undefined : chosen);
}

/**
 * In px. Neither dragging nor the arrow keys go below it; the panel starts at 520.
 */
const LEAST_WIDTH = 360;

interface SideViewProps {
  state: SideState;
  /** The newest copies of the pages that agents have built. */
  artifacts?: readonly HtmlBiArtifact[];
  /** It covers the conversation anyway. */
  isPhone?: boolean;
}

/** The place beside the conversation, as wide as the user has dragged it. */
export function SideView({ state, artifacts = [], isPhone = false }: SideViewProps) {
  const { t } = useTranslation('pages/dataApplication');
  const { isMaximized, close, toggleMaximize } = state;
  // The state holds the artifact as it was when opened. Looking it up at each render lets an open
  // page follow a newer copy without being opened again.
  const side = withNewestCopy(state.side, artifacts);
  const { width, handle, isDragging } = useDragWidth({
    start: 520,
    least: LEAST_WIDTH,
    label: t('aiAgent.sideWidth'),
  });
  // This return must stay below the hooks, because React needs the same hooks in the same order at
  // each render, also while nothing is open.
  if (!side) return null;
  const frame = { isMaximized, onToggleMaximize: isPhone ? undefined : toggleMaximize, onClose: close };
  return (
    <aside
      className={`chat-sdk-side ${isMaximized ? 'maximized' : ''} ${isDragging ? 'dragging' : ''}`}
      style={{ '--chat-side-width': `${width}px` } as CSSProperties}
    >
      {!isMaximized && <div {...handle} className="chat-sdk-side-handle" />}
      <SideContent key={keyOf(side)} side={side} {...frame} />
    </aside>
  );
}

/**
 * The copies are matched by id, so keyOf gives the same key before and after the exchange and the
 * panel isn't mounted anew.
 */
function withNewestCopy(side: Side | undefined, artifacts: readonly HtmlBiArtifact[]): Side | undefined {
  if (side?.kind !== 'html_bi') return side;
  const newest = artifacts.find(({ id }) => id === side.artifact.id);
  return newest ? { ...side, artifact: newest } : side;
}

/** Another thing gets a panel of its own, which takes the focus. */
function keyOf(side: Side): string {
  // The prefix keeps things of different kinds apart when their ids are equal. Empty ids are
  // passed over as well: activity_id '' with call_id 't-1' gives 'tool-t-1'.
  if (side.kind === 'tool') return `tool-${side.tool.activity_id || side.tool.call_id}`;
  if (side.kind === 'file') return `file-${side.file.download_url || side.file.artifact_id || side.file.relative_path}`;
  if (side.kind === 'segment') return `segment-${side.message.id}-${side.segmentIndex}`;
  return `artifact-${side.artifact.id}`;
}

interface FrameProps {
  isMaximized: boolean;
  onToggleMaximize?(): void;
  onClose(): void;
}

function SideContent({ side, ...frame }: FrameProps & { side: Side }) {
  if (side.kind === 'tool') return <ToolDetailPanel tool={side.tool} {...frame} />;
  if (side.kind === 'file') return <FilePreviewPanel file={side.file} place={side.place} {...frame} />;
  if (side.kind === 'segment') {
    // An index without a segment gives an empty page instead of an error.
    const segment = side.message.segments?.[side.segmentIndex];
    return <PagePanel html={segment?.content ?? ''} {...frame} />;
  }
  // A registered view goes before the plain page. Suspense lets that view load lazily; without a
  // fallback, nothing shows in its place until then.
  const View = getSideView('html_bi') ?? ArtifactPage;
  return (
    <Suspense>
      <View subject={side.artifact} message={side.message} {...frame} />
    </Suspense>
  );
}

/** The page of an artifact as it was written, without live data. */
export function ArtifactPage({ subject, message: _message, ...frame }: ArtifactViewProps) {
  // The subject's type is only asserted here. A missing template becomes an empty page, not the
  // text "undefined".
  const { html_template, name } = subject as HtmlBiArtifact;
  return <PagePanel html={String(html_template ?? '')} title={name} {...frame} />;
}

/** A page that is a part of an answer. */
function PagePanel({ html, title, ...frame }: FrameProps & { html: string; title?: string }) {
  const { t } = useTranslation('components/agentChat');
  // The first non-empty name wins: the one given, the title found in the HTML, then the translated
  // word. It also names the download, so 'Sales' is stored as 'Sales.html'.
  const name = title || extractReportTitle(html) || t('baogao');
  return (
    <SidePanel
      {...frame}
      icon={<FileTextOutlined aria-hidden />}
      title={name}
      onDownload={() => void downloadHtmlFile(html, `${name}.html`)}
    >
      <SandboxedHtml html={html} title={name} height="fill" />
    </SidePanel>
  );
}

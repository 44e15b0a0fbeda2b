import { createContext, type ReactNode, useContext, useMemo, useRef } from 'react';
import type { Citation, FileLink, HtmlBiArtifact, Message, ToolRecord } from '../core/types';

export interface AttachmentChip {
  name: string;
  ext: string;
  url: '#';
  id?: string | number;
}

/** What the page around the list does. A list without one of them doesn't offer it. */
export interface ListActions {
  /** Opens a tool's details. */
  onExpandTool?(tool: ToolRecord): void;
  onPreviewFile?(file: FileLink): void;
  /** Shows a part of a mixed answer beside the conversation. */
  onExpandReport?(message: Message, segmentIndex: number): void;
  /** Opens the page that an agent built; without an artifact the message's latest. */
  onExpandArtifact?(message: Message, artifact?: HtmlBiArtifact): void;
  /** Opens the document behind a source. */
  onPreviewDocument?(citation: Citation): void;
  /** Drops the message's turn, or that turn and all after it. */
  onEditHistory?(message: Message, mode: 'truncate' | 'delete_turn'): void;
  renderAttachmentOverride?(attachment: AttachmentChip): ReactNode;
}

export interface ListSettings {
  activeTool?: ToolRecord | null;
  reportPanelMessageId?: string | null;
  reportPanelSegmentIndex?: number | null;
  activeArtifactId?: string | null;
  /** What the conversation's own list knows of the pages that agents built, by message id. */
  artifactsByMessage?: ReadonlyMap<string, readonly HtmlBiArtifact[]>;
  /** "answer_only" leaves out how the answer came about. */
  outputMode?: 'full' | 'answer_only';
  /** What an answer has cost is nothing for outside visitors. */
  hidesTokenUsage?: boolean;
  /** The picture before the agent's name. */
  agentAvatar?: ReactNode;
}

export const ListContext = createContext<ListActions & ListSettings>({});

export const useListContext = () => useContext(ListContext);

const ACTIONS = [
  'onExpandTool',
  'onPreviewFile',
  'onExpandReport',
  'onExpandArtifact',
  'onPreviewDocument',
  'onEditHistory',
  'renderAttachmentOverride',
] as const;

/** The same functions as long as the page offers the same, so that its renders don't reach the messages. */
export function useSteadyActions(actions: ListActions): ListActions {
  const latest = useRef(actions);
  latest.current = actions;
  const offered = ACTIONS.filter((name) => actions[name]).join();
  return useMemo(() => {
    const names = ACTIONS.filter((name) => offered.split(',').includes(name));
    const call =
      (name: (typeof ACTIONS)[number]) =>
      (...args: unknown[]) =>
        (latest.current[name] as ((...args: unknown[]) => unknown) | undefined)?.(...args);
    return Object.fromEntries(names.map((name) => [name, call(name)]));
  }, [offered]);
}

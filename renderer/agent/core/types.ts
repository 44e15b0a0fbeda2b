import type { ChatEventKind } from './eventKinds';

/** The conversation of one chat scope, as the views show it. Never changed in place. */
export interface ChatState {
  conversationId: string | null;
  messages: readonly Message[];
  isStreaming: boolean;
  activeRunId: string | null;
  /** Oldest first. */
  pendingInteractions: readonly WaitingItem[];
  /** Ids of the messages shown folded. */
  collapsedIds: ReadonlySet<string>;
}

/** "agent" is a live step of a run, "assistant" a finished answer as the server stores it. */
export type MessageRole = 'user' | 'agent' | 'assistant';

export interface Message {
  id: string;
  role: MessageRole;
  content: string;
  /** "text", "mixed" (the answer is `segments`), "error" or another type of the server. */
  content_type?: string;
  segments?: AnswerSegment[];
  agent_name?: string;
  step_id?: string | null;
  step_index?: number | null;
  /** The question with all that answers it, by which the history is edited; only stored messages have it. */
  turn_id?: string | number;
  /** A step with a parent belongs to a sub-agent. */
  parent_step_id?: string | null;
  created_at?: string;
  is_loading?: boolean;
  is_streaming?: boolean;
  is_reasoning?: boolean;
  is_thinking_notice?: boolean;
  is_pending_agent_notice?: boolean;
  status_text?: string;
  tools?: ToolRecord[];
  timeline?: TimelineNode[];
  reasoning?: string;
  answer_content?: string;
  output_policy?: string;
  file_links?: FileLink[];
  html_bi_artifacts?: HtmlBiArtifact[];
  artifacts?: ToolArtifact[];
  suppressed_html_bi_artifact_ids?: string[];
  html_links?: unknown[];
  /** Tool calls as the server stores them. */
  tool_activities?: unknown[];
  citations?: Citation[];
  token_usage?: TokenUsage;
  metadata?: MessageMetadata;
}

export interface MessageMetadata {
  interrupted?: boolean;
  cancel_reason?: string;
  /** The raw error text. */
  error_message?: string;
  error_code?: string;
  output_policy?: string;
  final_output_policy?: string;
  is_sub_agent?: boolean;
  handoffs?: unknown[];
  handoff_id?: string;
  handoff_reason?: string;
  final_agent_name?: string;
  final_step_id?: string;
  task_skill_confirmation?: TaskSkillConfirmation;
  awaiting_confirmation?: boolean;
  awaiting_user_interaction?: boolean;
  timeline?: TimelineNode[];
  answer_content?: string;
  file_links?: FileLink[];
  html_bi_artifacts?: HtmlBiArtifact[];
  citations?: Citation[];
  token_usage?: TokenUsage;
  /** What the user chose in the composer, on user messages. */
  attachments?: MessageAttachment[];
  resources?: ChatResource[];
  /** The same in the server's form. */
  resource_refs?: ChatResource[];
  knowledge_base_ids?: (string | number)[];
  knowledge_bases?: unknown[];
  skill_ids?: (string | number)[];
  skills?: unknown[];
  connector_ids?: (string | number)[];
  connectors?: unknown[];
  [member: string]: unknown;
}

export interface MessageAttachment {
  name: string;
  id?: string | number;
  type?: string;
}

export type AnswerSegment =
  { type: 'text' | 'html'; content: string } | { type: 'chart'; content?: string; config: unknown };

export type TimelineNodeKind = 'text' | 'reasoning' | 'tool';

/** One step of what an agent did, in order of arrival. */
export interface TimelineNode {
  id: string;
  kind: TimelineNodeKind;
  content?: string;
  /** Set where the server tells process and answer apart; live timelines have none. */
  phase?: 'process' | 'answer';
  is_streaming: boolean;
  order: number;
  /** Milliseconds; `ended_at` moves on with every piece. */
  started_at?: number;
  ended_at?: number;
  tool_call_id?: string;
  activity_id?: string;
  is_sub_agent?: boolean;
  sub_step_id?: string;
  /** The call was still running when the user stopped the run. */
  cancelled?: boolean;
}

/** Live records say "running", "done", "error" or "cancelled"; stored ones also "success", "failed", "failure". */
export type ToolStatus = 'running' | 'done' | 'error' | 'cancelled' | 'success' | 'failed' | 'failure';

export interface ToolRecord {
  name: string;
  display_name?: string;
  /** The underlying tool, when this call ran it through another one. */
  direct_tool_name?: string;
  call_id?: string;
  activity_id?: string;
  status: ToolStatus;
  sub_status?: ToolStatus;
  awaiting_result?: boolean;
  /** The run ended before a result came: "done", but nothing may be read from it. */
  result_missing?: boolean;
  /** Seconds. */
  duration?: number;
  purpose?: string;
  /** Text or object, shortened by the server when the `truncated` flag is set. */
  input?: unknown;
  output?: unknown;
  input_truncated?: boolean;
  output_truncated?: boolean;
  input_available?: boolean;
  output_available?: boolean;
  thinking?: string;
  artifacts?: ToolArtifact[];
  error_message?: string;
  sub_tools?: ToolRecord[];
  sub_duration?: number;
  is_sub_agent?: boolean;
  sub_step_id?: string;
  namespace?: string;
  is_namespace_wrapper?: boolean;
  is_handoff?: boolean;
  handoff_id?: string;
  from_agent?: string;
  to_agent?: string;
  reason?: string;
}

/** "html_bi_artifact", "report_config_preview", "editor_update" or another kind, with the members of that kind. */
export interface ToolArtifact {
  type: string;
  [member: string]: unknown;
}

/** An HTML page with bound data that an agent built: a working copy kept with the conversation. */
export interface HtmlBiArtifact {
  type: 'html_bi_artifact';
  /** Both hold the same text once the record is normalised. */
  artifact_id: string;
  id: string;
  name?: string;
  status?: string;
  created_at?: string;
  updated_at?: string;
  needs_regeneration?: boolean;
  creation_message_id?: string | number | null;
  content_hash?: string;
  [member: string]: unknown;
}

/** A file that an answer offers. */
export interface FileLink {
  filename?: string;
  relative_path?: string;
  download_url?: string;
  preview_url?: string;
  /** "local_device": the file lies on the device that ran the tool, under `artifact_id`. */
  storage?: string;
  artifact_id?: string;
  mime_type?: string | null;
  size?: number | null;
  [member: string]: unknown;
}

/** What waits for the user's answer. */
export type WaitingItem = ApprovalItem | InteractionItem;

interface WaitingItemBase {
  created_at?: string;
  expires_at?: string;
  /** The user's answer is being sent. */
  submitting?: boolean;
  submitError?: string;
}

/** A tool call that waits on the server for the user's consent. */
export interface ApprovalItem extends WaitingItemBase {
  kind: 'approval';
  approval_id?: string;
  callback_key?: string;
  tool_name?: string;
  tool_display_name?: string;
  /** The call's arguments as the server previews them. */
  tool_input?: unknown;
  conversation_id?: string;
  run_id?: string;
  step_id?: string;
  [member: string]: unknown;
}

export interface InteractionItem extends WaitingItemBase {
  kind: 'question' | 'action_review';
  interaction_id: string;
  /** "chat_message": the answer goes back as the user's next message, else it is posted to the server. */
  response_mode?: string;
  version?: number | null;
  status?: string;
  conversation_id?: string;
  run_id?: string;
  step_id?: string;
  tool_call_id?: string;
  payload?: InteractionPayload;
}

export interface InteractionPayload {
  questions?: Question[];
  [member: string]: unknown;
}

export interface Question {
  id: string;
  header?: string;
  question: string;
  options: QuestionOption[];
  multi_select: boolean;
  allow_free_text: boolean;
  required: boolean;
}

export interface QuestionOption {
  label: string;
  value: string;
  description?: string;
}

export type InteractionAction = 'submitted' | 'declined' | 'cancelled';

export interface InteractionAnswer {
  action: InteractionAction;
  /** By question id. */
  answers: Record<string, { values: string[]; text: string }>;
}

/** What the server says to an answer or a decision. */
export interface InteractionResult {
  status?: string;
  event?: ChatStreamEvent;
  error?: string;
}

export interface ApprovalDecision {
  decision: 'approved' | 'rejected';
  /** Allow this tool for the rest of the conversation. */
  grant_for_conversation?: boolean;
}

/** What a run that drafts an automation task's skill leaves to be confirmed. */
export interface TaskSkillConfirmation {
  skill_updated?: boolean;
  open_questions?: unknown[];
  ready_to_publish?: boolean;
  diagnostics?: { detail?: string }[];
  draft_version_id?: string | number;
}

/** The source behind a marker "[1]" of an answer. */
export interface Citation {
  index: number;
  source_name?: string;
  page_number?: number | null;
  slide_number?: number | null;
  sheet_name?: string | null;
  heading_path?: string[];
  snippet?: string;
  document_id?: string | number | null;
}

export interface TokenUsage {
  total_tokens?: number;
  prompt_tokens?: number;
  completion_tokens?: number;
  /** The model's context size in tokens. */
  context_size?: number;
  /** Tokens by category. */
  detail?: Record<string, number>;
}

/** One event of a chat stream. Which members it has depends on `type`. */
export interface ChatStreamEvent {
  type: ChatEventKind | (string & {});

  // any event
  /** Rises within a run; subscribing again continues after it. */
  event_id?: number;
  run_id?: string;
  conversation_id?: string;
  step_id?: string;
  agent_name?: string;
  agent_display_name?: string;
  message?: string;

  // agent_start, agent_chunk, agent_end, sub_agent_done
  parent_step_id?: string;
  step_index?: number;
  output_policy?: string;
  kind?: string;
  content?: string;
  content_type?: string;
  segments?: AnswerSegment[];
  timeline?: TimelineNode[];
  answer_content?: string;
  citations?: Citation[];

  // tool_start, tool_result: whether an input or output member is present decides, not only its value
  call_id?: string;
  activity_id?: string;
  tool_name?: string;
  tool_display_name?: string;
  purpose?: string;
  tool_input?: unknown;
  tool_output?: unknown;
  tool_input_truncated?: boolean;
  tool_output_truncated?: boolean;
  is_sub_agent?: boolean;
  sub_step_id?: string;
  namespace?: string;
  status?: string;
  duration?: number;
  artifacts?: ToolArtifact[];
  error_message?: string;

  // handoff, and errors of a hand-off
  manager_step_id?: string;
  handoff_id?: string;
  from_agent?: string;
  to_agent?: string;
  reason?: string;

  // message_files, message_artifacts
  file_links?: FileLink[];
  html_bi_artifacts?: HtmlBiArtifact[];

  // confirmation_required, user_interaction_required, user_interaction_resolved
  approval_id?: string;
  callback_key?: string;
  arguments_preview?: unknown;
  interaction_id?: string;
  response_mode?: string;
  version?: number | null;
  created_at?: string;
  expires_at?: string;
  tool_call_id?: string;
  payload?: InteractionPayload;

  // error
  error?: string;
  error_code?: string;

  // done
  message_id?: string | number;
  final_step_id?: string;
  metadata?: DoneMetadata;

  /** The next piece of an automation task's skill draft, read by that task's form. */
  task_skill_preview_delta?: string;
}

export interface DoneMetadata {
  task_skill_confirmation?: TaskSkillConfirmation;
  token_usage?: TokenUsage;
  citations?: Citation[];
  final_agent_name?: string;
  final_output_policy?: string;
  awaiting_user_interaction?: boolean;
  [member: string]: unknown;
}

/** Texts that replace the reducer's own ones. */
export interface ChatLocale {
  running?: string;
  handoffErrorMessage?: string;
  errorMessage?: (readableText: string) => string;
}

/** A data sheet or form that the user chose as context. */
export interface ChatResource {
  type: 'datasheet' | 'form';
  id: string | number;
  name?: string;
}

export interface SendParams {
  message: string;
  /** Absent for a new conversation. */
  conversationId?: string | null;
  fileIds?: (string | number)[];
  resources?: ChatResource[];
  knowledgeBaseIds?: (string | number)[];
  agentId?: string | number | null;
  agentName?: string;
  skillIds?: (string | number)[];
  connectorIds?: (string | number)[];
  llmModelId?: string | number | null;
  thinkingEnabled?: boolean;
  scope?: string;
  scopeContext?: unknown;
  /** The code now in the host page's editor. */
  contextCode?: string;
  clientSource?: string;
  clientName?: string;
  displayMode?: string;
}

/** The body of a send, with the server's member names. */
export type SendBody = Record<string, unknown>;

/** How one chat surface reaches the server and what it wants to hear. Every member is optional. */
export interface ChatConfig {
  sseUrl?: string;
  resumeUrl?: string;
  subscribeUrl?: string;
  cancelUrl?: string;
  sseHeaders?: Record<string, string>;
  /** Completes the body of a send before it is encoded, and may wait for something. */
  prepareRequestBody?: (body: SendBody, params: SendParams) => SendBody | Promise<SendBody>;
  /** The last change to a send's body. */
  sseBodyTransform?: (body: SendBody) => SendBody;
  /** Decides which events reach the state, by passing them to `dispatch`. */
  onEvent?: (event: ChatStreamEvent, dispatch: (event: ChatStreamEvent) => void) => void;
  /** Hears each raw event after it was handled. */
  onMessage?: (event: ChatStreamEvent) => void;
  onStreamStart?: () => void;
  onStreamEnd?: () => void;
  onError?: (error: unknown) => void;
  /** Base address and headers for the files of an answer. */
  serverAgentsBase?: string;
  serverAuthHeaders?: Record<string, string>;
  resolveServerResourceUrl?: (path: string, defaultUrl: string) => string;
  approvalDecisionUrl?: (approvalId: string) => string;
  pendingApprovalsUrl?: (conversationId: string) => string;
  interactionResponseUrl?: (interactionId: string) => string;
  pendingInteractionsUrl?: (conversationId: string) => string;
  /** Surfaces with the same key share one conversation and one stream. */
  scopeKey?: string;
  className?: string;
  /** CSS variables of the chat root: "primary" becomes "--chat-primary". */
  theme?: Record<string, string>;
  autoCollapse?: boolean;
  autoScroll?: boolean;
  locale?: ChatLocale;
}

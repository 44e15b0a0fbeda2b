import type { FigureQuestion, Figures } from './figures';
import type { PlanTalk } from './planScript';

/** What the agent service keeps of a conversation. */
export interface StoredMessage {
  id: string;
  role: 'user' | 'assistant';
  content: string;
  created_at: string;
  /** Counts the user's messages: a turn is a question with all that answers it. */
  turn_id: number;
  content_type?: string;
  agent_name?: string;
  step_id?: string;
  parent_step_id?: string;
  reasoning?: string;
  answer_content?: string;
  output_policy?: string;
  tool_activities?: ToolActivity[];
  metadata?: Record<string, unknown>;
}

export interface ToolActivity {
  call_id: string;
  activity_id: string;
  tool_name: string;
  tool_display_name?: string;
  purpose?: string;
  status: string;
  duration?: number;
  tool_input?: unknown;
  tool_output?: unknown;
  artifacts?: unknown[];
  error_message?: string;
  is_sub_agent?: boolean;
  sub_step_id?: string;
}

/** An agent as the server's console keeps it. */
export interface AgentConfig {
  id: string;
  name: string;
  is_active: boolean;
  agent_mode: string;
  [field: string]: unknown;
}

export interface SampleConversation {
  id: string;
  owner: number;
  title: string;
  create_time: string;
  update_time: string;
  group: string | null;
  is_pinned: boolean;
  client_source: string;
  client_name: string;
  scope?: string;
  /** Who talks through a public link. */
  visitor?: string;
  digital_employee_info?: Record<string, unknown>;
  /** Who answers, where it is no digital employee. */
  agent?: AgentConfig;
  /** The last question about figures: the next one may go on from there. */
  asked?: FigureQuestion;
  llm_model?: string;
  messages: StoredMessage[];
  /** Of a sample: answers its questions about figures from the data sheets, once it is read. */
  addFigures?(figures: Figures): Promise<void>;
  artifacts: Record<string, unknown>[];
  /** Texts that agents have written to the conversation's folder on the server, by path. */
  files?: Record<string, string>;
  /** Where the user talks over the plan of an automation task. */
  plan?: PlanTalk;
  authorization: { mode: 'default' | 'full'; version: number };
}

/** A tool that the user has allowed for all of a conversation. */
export interface ToolGrant {
  id: string;
  tool_name: string;
  created_at: string;
}

/** One event of a chat stream. */
export interface Frame {
  type: string;
  event_id: number;
  [member: string]: unknown;
}

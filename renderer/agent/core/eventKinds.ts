/** The names of the chat stream's events, as the agent service sends them. */
export const eventKinds = {
  heartbeat: 'heartbeat',
  session: 'session',
  agentPending: 'agent_pending',
  agentStart: 'agent_start',
  agentChunk: 'agent_chunk',
  agentEnd: 'agent_end',
  subAgentDone: 'sub_agent_done',
  toolStart: 'tool_start',
  toolResult: 'tool_result',
  handoff: 'handoff',
  messageFiles: 'message_files',
  messageArtifacts: 'message_artifacts',
  confirmationRequired: 'confirmation_required',
  interactionRequired: 'user_interaction_required',
  interactionResolved: 'user_interaction_resolved',
  error: 'error',
  done: 'done',
} as const;

export type ChatEventKind = (typeof eventKinds)[keyof typeof eventKinds];

/** The tool by which an agent hands the work over to an expert. */
export const HANDOFF_TOOL = 'handoff_to_expert';

/*
 * Keeps the list of items that wait for the user, approvals and questions alike, and translates
 * between questions and chat text. Open questions of a skill draft become a pending interaction,
 * and `formatInteractionAnswers` turns an interaction and its answer into the text of a message.
 * Lists are not changed in place: a merge returns a new array, or the given one when the item has
 * no key.
 */
import type {
  ApprovalItem,
  ChatState,
  ChatStreamEvent,
  InteractionAnswer,
  InteractionItem,
  Question,
  QuestionOption,
  TaskSkillConfirmation,
  WaitingItem,
} from './types';

export const isApproval = (item: WaitingItem): item is ApprovalItem => item.kind === 'approval';

/** Empty for an item that can't be told from others. */
export function waitingItemKey(item: WaitingItem): string {
  const id = item.kind === 'approval' ? item.approval_id || item.callback_key : item.interaction_id;
  return id ? String(id) : '';
}

function createdAt(item: WaitingItem): number {
  return Date.parse(item.created_at ?? '') || 0;
}

/** Adds a waiting item, or brings the one that is already there up to date in its place. */
export function mergePendingInteraction(list: readonly WaitingItem[], item: WaitingItem): readonly WaitingItem[] {
  const key = waitingItemKey(item);
  if (!key) return list;
  // Approvals are matched only with approvals, so an approval and a question with the same id stay
  // two entries.
  const known = list.findIndex((entry) => isApproval(entry) === isApproval(item) && waitingItemKey(entry) === key);
  if (known >= 0) return list.map((entry, index) => (index === known ? ({ ...entry, ...item } as WaitingItem) : entry));
  // Items without a readable date count as 0 and come before the dated ones. The new array also
  // matters because sort works in place.
  return [...list, item].sort((one, other) => createdAt(one) - createdAt(other));
}

/** The open questions of an automation task's skill draft, as a question that is answered by a chat message. */
export function buildTaskSkillQuestionInteraction(
  event: Pick<ChatStreamEvent, 'message_id' | 'final_step_id'>,
  state: Pick<ChatState, 'conversationId' | 'activeRunId'>,
  confirmation: TaskSkillConfirmation | undefined,
): InteractionItem | undefined {
  const open = Array.isArray(confirmation?.open_questions) ? confirmation.open_questions : [];
  // Unusable entries drop out but still count for the numbering: 'A', '', 'B' become question-1
  // and question-3.
  const questions = open.flatMap((entry, index) => toQuestion(entry, index + 1) ?? []);
  if (!questions.length) return undefined;
  // The id follows from the source, so when the same event is built twice,
  // `mergePendingInteraction` updates the waiting item instead of adding another.
  const source = event.message_id || event.final_step_id || confirmation?.draft_version_id || 'latest';
  return {
    interaction_id: `task-skill-confirmation-${source}`,
    kind: 'question',
    response_mode: 'chat_message',
    version: null,
    created_at: new Date().toISOString(),
    expires_at: '',
    status: 'pending',
    submitting: false,
    submitError: '',
    conversation_id: state.conversationId ?? '',
    run_id: state.activeRunId ?? '',
    step_id: '',
    tool_call_id: '',
    payload: { questions },
  };
}

function toQuestion(entry: unknown, position: number): Question | undefined {
  const id = `question-${position}`;
  const header = `问题 ${position}`;
  if (typeof entry === 'string') {
    if (!entry) return undefined;
    return { id, header, question: entry, options: [], multi_select: false, allow_free_text: true, required: true };
  }
  const given = (entry ?? {}) as Partial<Question>;
  if (!given.question) return undefined;
  // Free text and being required stay on unless an explicit false switches them off; multiple
  // choice is off unless given.
  return {
    id: given.id ? String(given.id) : id,
    header: given.header || header,
    question: given.question,
    options: (Array.isArray(given.options) ? given.options : []).map(toOption),
    multi_select: Boolean(given.multi_select),
    allow_free_text: given.allow_free_text !== false,
    required: given.required !== false,
  };
}

/** Agents may give an option as a mere text. */
export function toOption(option: unknown): QuestionOption {
  if (typeof option === 'object' && option !== null) return option as QuestionOption;
  return { label: String(option), value: String(option) };
}

/** What stands for an option in an answer. Some agents number their options, others only name them. */
export const optionValue = ({ value, label }: QuestionOption): string => String(value ?? label);

export function formatInteractionAnswers(interaction: InteractionItem, answer: InteractionAnswer): string {
  if (answer.action === 'declined') return '暂不补充这些信息，请基于当前已确认内容继续完善任务执行计划。';
  const lines = (interaction.payload?.questions ?? []).map((question) => {
    const given = answer.answers[question.id];
    // Values are compared as text, so an answer of '2' finds the option numbered 2 and shows its
    // label; a value that matches no option is written as it stands.
    const chosen = (given?.values ?? []).map(
      (value) =>
        question.options?.map(toOption).find((option) => optionValue(option) === String(value))?.label || value,
    );
    const parts = given?.text ? [...chosen, given.text] : chosen;
    // With header '地区', a chosen option labelled 'South' and the free text 'cities only', the line
    // reads '地区：South；cities only'. An unanswered question keeps its line, with nothing after the
    // colon.
    return `${question.header || question.question}：${parts.join('；')}`;
  });
  return `以下是对待确认问题的回答：\n${lines.join('\n')}`;
}

/*
 * Turns the seeds of the sample conversations into stored ones, with times counted back from a
 * given moment. Each turn becomes a question and an answer whose ids follow from the conversation
 * and the position of the turn. A turn without a written answer gets one later: addFigures works
 * it out, builds the same two messages again and copies them over the stored ones by id.
 */
import { digitalEmployees } from '../data/agentCatalog';
import { type ConversationSeed, conversationSeeds, type TurnSeed } from '../data/agentConversations';
import { documentIdOf } from '../data/agentDocuments';
import { toldRows } from './conversation';
import { languageOf } from './figures';
import type { SampleConversation, StoredMessage } from './records';

const HOUR = 3600_000;

/**
 * The position in conversationSeeds is the identity: the first seed is c-1000, and a seed put in
 * before others shifts their ids.
 */
const idOf = (index: number) => `c-${1000 + index}`;

/** The sample conversations, dated back from the server's clock. */
export function seedConversations(now: Date): SampleConversation[] {
  return conversationSeeds.map((seed, index) => toConversation(seed, idOf(index), now.getTime()));
}

/**
 * A title that no seed has gives index -1 and so c-999, an id that seedConversations never hands
 * out.
 */
export const seedConversationId = (title: string): string =>
  idOf(conversationSeeds.findIndex((seed) => seed.title === title));

function toConversation(seed: ConversationSeed, id: string, now: number): SampleConversation {
  const end = now - seed.hoursAgo * HOUR;
  // Two minutes for each turn. With hoursAgo 1 and three turns, the conversation starts 66 minutes
  // before now and its last turn 62 minutes before.
  const start = end - seed.turns.length * 120_000;
  const employee = digitalEmployees.find((entry) => entry.id === seed.employee);
  const messagesOf = (turn: TurnSeed, index: number) =>
    toMessages(turn, `${id}-${index + 1}`, index + 1, start + index * 120_000, employee?.nickname ?? 'Lumo');
  const conversation: SampleConversation = {
    id,
    owner: seed.owner,
    title: seed.title,
    create_time: new Date(start).toISOString(),
    update_time: new Date(end).toISOString(),
    group: seed.group ?? null,
    is_pinned: seed.pinned ?? false,
    client_source: seed.source ?? 'server',
    client_name: seed.source === 'client' ? '林清的工作电脑' : '',
    ...(employee ? { digital_employee_info: employee } : {}),
    messages: seed.turns.flatMap(messagesOf),
    artifacts: [],
    authorization: { mode: 'default', version: 1 },
  };
  // Changes the messages in place, so whoever holds the conversation sees the answers without
  // fetching it anew.
  conversation.addFigures = async (figures) => {
    for (const [index, turn] of seed.turns.entries()) {
      // Only undefined counts as unanswered; an empty string is taken as written.
      if (turn.answer !== undefined) continue;
      const question = await figures.read(turn.question);
      // A question that the figures cannot read keeps its empty answer.
      if (!question) continue;
      const answer = await figures.answer(question, languageOf(turn.question));
      const input = JSON.stringify(answer.query);
      const tool = {
        name: 'fetch_table_data',
        purpose: '读取并汇总数据',
        input,
        output: toldRows(answer),
        seconds: 0.4,
      };
      for (const message of messagesOf({ ...turn, tools: [tool], answer: answer.text }, index)) {
        // The same index yields the same ids, so each new message finds its old one. If that is
        // gone, the values land in a throwaway object.
        Object.assign(conversation.messages.find((one) => one.id === message.id) ?? {}, message);
      }
      // Overwritten by each turn answered here, so the last one stays.
      conversation.asked = question;
    }
  };
  return conversation;
}

function toMessages(turn: TurnSeed, id: string, turnId: number, time: number, speaker: string): StoredMessage[] {
  const { question, reasoning, tools = [], answer = '', citation } = turn;
  const reasoned = reasoning
    ? [
        {
          id: `${id}-r`,
          kind: 'reasoning',
          phase: 'process',
          content: reasoning,
          started_at: time,
          ended_at: time + 2400,
        },
      ]
    : [];
  // The call id is built just as in tool_activities below, which ties each node of the timeline to
  // its activity.
  const called = tools.map((_tool, index) => {
    const call = `${id}-t${index}`;
    return { id: `tool-${call}`, kind: 'tool', phase: 'process', tool_call_id: call, activity_id: call };
  });
  const written = { id: `${id}-a`, kind: 'text', phase: 'answer', content: answer };
  return [
    {
      id: `${id}-q`,
      role: 'user',
      content: question,
      content_type: 'text',
      created_at: new Date(time).toISOString(),
      turn_id: turnId,
      metadata: {},
    },
    {
      id: `${id}-a`,
      role: 'assistant',
      content: answer,
      content_type: 'text',
      created_at: new Date(time + 9000).toISOString(),
      turn_id: turnId,
      agent_name: speaker,
      ...(reasoning ? { reasoning } : {}),
      tool_activities: tools.map(({ name, purpose, input, output, seconds }, index) => ({
        call_id: `${id}-t${index}`,
        activity_id: `${id}-t${index}`,
        tool_name: name,
        purpose,
        status: 'success',
        duration: seconds,
        tool_input: input,
        tool_output: output,
      })),
      metadata: {
        timeline: [...reasoned, ...called, written].map((node, order) => ({ ...node, order })),
        token_usage: {
          total_tokens: 2480,
          prompt_tokens: 2210,
          completion_tokens: 270,
          context_size: 128000,
          detail: { history: 1500, tools: 710 },
        },
        ...(citation
          ? { citations: [{ index: 1, document_id: documentIdOf(citation.source_name), ...citation }] }
          : {}),
      },
    },
  ];
}

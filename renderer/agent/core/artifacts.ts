/*
 * Collects the HTML BI artifacts scattered over a message's tools and lists, merges copies by
 * identity, and decides which message shows which artifact. Merging normalizes its entries first,
 * so the code after it can rely on `id` and `artifact_id` being the same non-empty text. Attaching
 * looks up an artifact's owner and writes the artifact into that message's metadata, the list that
 * wins when the message is read again.
 */
import type { HtmlBiArtifact, Message, ToolArtifact, ToolRecord } from './types';

/** How far in time a message may be from the artifact that is taken to be its own. */
const NEAR_MS = 15 * 60_000;

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export function isHtmlBiArtifact(value: unknown): value is ToolArtifact {
  return typeof value === 'object' && value !== null && 'type' in value && value.type === 'html_bi_artifact';
}

/** The identity as text, or empty. */
export function getHtmlBiArtifactId(artifact: unknown): string {
  // An empty `artifact_id` falls back to `id`, and a numeric 12 becomes '12', so numbers and texts
  // compare equal.
  const { artifact_id, id } = (artifact ?? {}) as { artifact_id?: unknown; id?: unknown };
  return String(artifact_id || id || '');
}

export function normalizeHtmlBiArtifact(value: unknown): HtmlBiArtifact | undefined {
  const id = getHtmlBiArtifactId(value);
  return isHtmlBiArtifact(value) && id ? ({ ...value, id, artifact_id: id } as HtmlBiArtifact) : undefined;
}

/** One entry per identity: a later one replaces an earlier one in its place. */
export function mergeHtmlBiArtifacts(...lists: unknown[]): HtmlBiArtifact[] {
  const byId = new Map<string, HtmlBiArtifact>();
  for (const entry of lists.flatMap(listOf)) {
    const artifact = normalizeHtmlBiArtifact(entry);
    if (artifact) byId.set(artifact.id, artifact);
  }
  return [...byId.values()];
}

export function collectToolArtifacts(tool: unknown, output: ToolArtifact[]): void {
  if (typeof tool !== 'object' || tool === null) return;
  const { artifacts, sub_tools } = tool as Partial<ToolRecord>;
  output.push(...listOf(artifacts).filter(isHtmlBiArtifact));
  for (const part of listOf(sub_tools)) collectToolArtifacts(part, output);
}

export function getHtmlBiArtifactsFromMessage(message: Partial<Message> | null | undefined): HtmlBiArtifact[] {
  if (typeof message !== 'object' || message === null) return [];
  const ofTools: ToolArtifact[] = [];
  for (const tool of listOf(message.tools)) collectToolArtifacts(tool, ofTools);
  const suppressed = new Set(listOf(message.suppressed_html_bi_artifact_ids).map(String));
  // The order ranks the sources: a later list overrides an earlier one, so metadata beats what the
  // tools reported. Suppression follows the merge and removes an id whichever source it came from.
  return mergeHtmlBiArtifacts(
    ofTools,
    message.html_bi_artifacts,
    message.artifacts,
    message.metadata?.html_bi_artifacts,
  ).filter((artifact) => !suppressed.has(artifact.id));
}

/** Milliseconds of the last change, 0 when unknown. */
export function getArtifactTimestamp(artifact: Pick<HtmlBiArtifact, 'created_at' | 'updated_at'>): number {
  return Date.parse(artifact.updated_at ?? '') || Date.parse(artifact.created_at ?? '') || 0;
}

export function getMessageTimestamp(message: Pick<Message, 'created_at'>): number | null {
  return Date.parse(message.created_at ?? '') || null;
}

export function getLatestHtmlBiArtifact(message: Partial<Message> | null | undefined): HtmlBiArtifact | undefined {
  // Only a strictly later date keeps the earlier find, so among equal or undated artifacts the
  // last one wins.
  return getHtmlBiArtifactsFromMessage(message).reduce<HtmlBiArtifact | undefined>(
    (latest, artifact) => (latest && getArtifactTimestamp(latest) > getArtifactTimestamp(artifact) ? latest : artifact),
    undefined,
  );
}

/** Both lists as one, oldest first; of two copies of an artifact the fields of the newer one win. */
export function mergeConversationHtmlBiArtifacts(
  existing: unknown,
  incoming: unknown,
  { includeDiscarded = false } = {},
): HtmlBiArtifact[] {
  const byId = new Map<string, HtmlBiArtifact>();
  for (const entry of [...listOf(existing), ...listOf(incoming)]) {
    const artifact = normalizeHtmlBiArtifact(entry);
    if (!artifact) continue;
    const stored = byId.get(artifact.id);
    const isNewer = !stored || getArtifactTimestamp(artifact) >= getArtifactTimestamp(stored);
    // Spreading the newer copy last lets its fields win, while fields that only the older one has
    // are kept. Setting a known key again doesn't move it in the Map.
    byId.set(artifact.id, isNewer ? { ...stored, ...artifact } : { ...artifact, ...stored });
  }
  // Filtering waits until the copies are merged: if a draft is followed by a newer discarded copy,
  // the artifact disappears instead of its draft coming back.
  return [...byId.values()]
    .filter((artifact) => includeDiscarded || artifact.status !== 'discarded')
    .sort((one, other) => getArtifactTimestamp(one) - getArtifactTimestamp(other));
}

/** Index of the message that an artifact belongs to, or -1. */
export function findArtifactMessageIndex(messages: readonly Message[], artifact: HtmlBiArtifact): number {
  const id = getHtmlBiArtifactId(artifact);
  const holder = messages.findLastIndex((message) =>
    getHtmlBiArtifactsFromMessage(message).some((entry) => entry.id === id),
  );
  if (holder >= 0) return holder;
  // Without a readable `updated_at` the time is NaN, every comparison with it is false, and the
  // search falls through to the creator.
  const near = findNearestAnswer(messages, Date.parse(artifact.updated_at ?? ''));
  if (near >= 0) return near;
  const creator = String(artifact.creation_message_id ?? '');
  return messages.findIndex((message) => String(message.id ?? '') === creator);
}

function findNearestAnswer(messages: readonly Message[], time: number): number {
  let nearest = -1;
  let distance = NEAR_MS;
  messages.forEach((message, index) => {
    const written = message.role === 'user' ? null : getMessageTimestamp(message);
    if (written === null) return;
    const apart = Math.abs(written - time);
    // The limit itself counts only while nothing is found, so exactly 15 minutes is accepted;
    // after that a message must be strictly closer, and the earlier of two equally near ones
    // stays.
    if (apart < distance || (apart === distance && nearest < 0)) {
      nearest = index;
      distance = apart;
    }
  });
  return nearest;
}

/** By the id of the message that shows them: those of the conversation's list, each as it is now. */
export function findArtifactsByMessage(
  messages: readonly Message[],
  artifacts: readonly HtmlBiArtifact[],
): Map<string, HtmlBiArtifact[]> {
  // Attaching copies only the messages that receive an artifact, so a different reference marks
  // exactly those.
  const changed = attachHtmlBiArtifactsToMessages(messages, artifacts).filter(
    (message, index) => message !== messages[index],
  );
  return new Map(changed.map((message) => [message.id, getHtmlBiArtifactsFromMessage(message)]));
}

/** Puts a conversation's artifacts on the messages that they belong to; the others stay in the conversation's list. */
export function attachHtmlBiArtifactsToMessages(messages: readonly Message[], artifacts: unknown): Message[] {
  const attached = messages.slice();
  for (const artifact of mergeHtmlBiArtifacts(artifacts)) {
    const index = findArtifactMessageIndex(messages, artifact);
    // An index of -1 yields undefined here. Reading from `attached` rather than `messages` lets a
    // second artifact for the same message join the first instead of overwriting it.
    const owner = attached[index];
    if (!owner) continue;
    const known = mergeHtmlBiArtifacts(owner.metadata?.html_bi_artifacts, [artifact]);
    attached[index] = { ...owner, metadata: { ...owner.metadata, html_bi_artifacts: known } };
  }
  return attached;
}

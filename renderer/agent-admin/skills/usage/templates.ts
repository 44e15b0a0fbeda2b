/** The examples of use that come with skills, read once each. */
import type { ScenarioTemplate } from '../../../services/agent/skills';

interface TemplateContent {
  title?: string;
  usage_instruction?: string;
  content?: string;
}

type Read = (skillId: string | number, path: string) => Promise<TemplateContent>;

/** Whoever asks for a template that is on its way gets the same answer; one that failed is asked for again. */
export class TemplateCache {
  readonly #contents = new Map<string, Promise<TemplateContent>>();

  constructor(private readonly read: Read) {}

  load(skillId: string | number, path: string): Promise<TemplateContent> {
    const key = `${skillId}:${path}`;
    const known = this.#contents.get(key);
    if (known) return known;
    const reading = this.read(skillId, path);
    this.#contents.set(key, reading);
    reading.catch(() => this.#contents.delete(key));
    return reading;
  }
}

export const pathOfTemplate = ({ path, name }: ScenarioTemplate): string => path || name || '';

interface PromptNode {
  text?: string;
  type?: string;
  value?: string;
  children?: PromptNode[];
}

/** The prompt as it is stored: what is still to be filled in stands as "{{…}}". */
export const promptText = (nodes: readonly unknown[]): string => (nodes as PromptNode[]).map(textOf).join('\n');

function textOf({ text, type, value, children = [] }: PromptNode): string {
  if (text !== undefined) return text;
  return type === 'token' ? `{{${value}}}` : children.map(textOf).join('');
}

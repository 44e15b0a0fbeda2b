import type { Json } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import { compileScript, type Names } from '../../../kernel/script/compile';
import { copyData, ScriptHandle } from '../../../kernel/script/members';
import { type DataPath, readPath, rowPathText } from '../schema/paths';
import { loadRemoteOptions, type OptionSource } from '../values/remoteOptions';
import { functionLibrary } from './functions';
import { createHooks, type HookState } from './hooks';
import { mergeResults, normalizeNumber, type ReactionResult, toFieldKeys } from './results';

/** What scripts reach of their form. */
export interface ScriptHost {
  /** The values from which others are computed, where some don't count. */
  counted?: Json;
  /** The record is a new one: all that it has is here. */
  isNew?: boolean;
  /** The operations that scripts may use, on copies of what they hand over. */
  formHandle: Json;
  hooksOf(path: string): HookState;
  /** For work that ends after its script. */
  applyLate(path: DataPath, result: ReactionResult): void;
}

/** The field that a script belongs to. What it writes is the script's result; later on it is applied at once. */
class SelfHandle extends ScriptHandle {
  result: ReactionResult | undefined;
  phase: 'script' | 'late' | 'failed' = 'script';
  readonly #written: Json = {};

  constructor(
    private readonly path: DataPath,
    private readonly values: Json,
    private readonly host: ScriptHost,
  ) {
    super();
  }

  read(key: string): unknown {
    return key === 'value' ? readPath(this.values, this.path) : this.#written[key];
  }

  write(key: string, given: unknown): void {
    if (this.phase === 'failed') return;
    const value = copyData(given);
    this.#written[key] = value;
    const change = key === 'value' ? ownValue(value) : toFieldKeys(key, value);
    if (!change) return;
    if (this.phase === 'script') {
      this.result = mergeResults(this.result, change);
      return;
    }
    try {
      this.host.applyLate(this.path, change);
    } catch (error) {
      warn(`async $self.${key} update error for`, this.path, error);
    }
  }

  addProps(given: unknown): void {
    const props = copyData(given);
    if (isRecord(props)) this.result = mergeResults(this.result, { props });
  }
}

/** A script can clear its field, which a state can't. */
function ownValue(value: unknown): Json | undefined {
  if (typeof value !== 'number') return { value };
  const number = normalizeNumber(value);
  return number === undefined ? undefined : { value: number };
}

const warn = (what: string, path: DataPath, error: unknown) =>
  console.warn(`[Reactions] ${what} "${rowPathText(path)}":`, error);

/** Scripts can also read the options of a source, as fields do by their `optionSourceConfig`. */
const scriptFunctions = {
  ...functionLibrary,
  loadOptions: async (source: unknown) => copyData(await loadRemoteOptions(copyData(source) as OptionSource), true),
};

export function runReactionScript(
  script: unknown,
  path: DataPath,
  scope: Names,
  host: ScriptHost,
): ReactionResult | undefined {
  if (typeof script !== 'string' || script.trim() === '') return undefined;
  const self = new SelfHandle(path, scope.$values as Json, host);
  const hooks = createHooks(host.hooksOf(rowPathText(path)), (error) => warn('$effect error for', path, error));
  try {
    compileScript(script)({
      ...scope,
      $fn: scriptFunctions,
      ...hooks.names,
      $self: self,
      $form: host.formHandle,
      $props: (props: unknown) => self.addProps(props),
    });
  } catch (error) {
    self.phase = 'failed';
    warn('fulfill.run error for', path, error);
    return undefined;
  }
  hooks.runEffects();
  self.phase = 'late';
  return self.result;
}

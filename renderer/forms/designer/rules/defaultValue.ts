/**
 * How a field gets its value by itself. The field keeps the author's inputs under `x-meta-build` and what follows from
 * them in `value` and `reactions`, so that the editors open as they were left.
 */
import { isEmpty, pickBy } from 'lodash';
import type { FormField, ReactionRule } from '../../../contracts/form';
import { isRecord, type PlainRecord, recordOf, recordsIn } from '../../../kernel/records';
import type { FormulaToken } from './formula';
import type { LinkageRule } from './linkage';
import { firstRule, mergeReactions, removeBuiltReaction, withFirstRule } from './merge';

export type DefaultValueMode = 'custom' | 'quick' | 'formula' | 'linkage';

export interface DefaultValueBuild {
  mode: DefaultValueMode;
  text: string;
  formula: string;
  linkage: string;
  quickPreset: string;
  formulaTokens: FormulaToken[];
  quickRules: LinkageRule[];
  /** What the editors have put into the field's `reactions`, so that they can take it out again. */
  reaction?: ReactionRule;
  /** What the modes that the author has left had put there: it comes back with them. */
  kept?: Partial<Record<string, ReactionRule>>;
}

const MODES: readonly unknown[] = ['custom', 'quick', 'formula', 'linkage'] satisfies DefaultValueMode[];

/** What a field of people or departments can begin with. */
const PRESETS: Record<string, string> = { employeePicker: 'currentUser', departmentPicker: 'currentDepartment' };
export const presetOf = (widget: unknown): string | undefined =>
  Object.hasOwn(PRESETS, String(widget)) ? PRESETS[String(widget)] : undefined;

const metaOf = (field: FormField): PlainRecord => recordOf(field['x-meta-build']);
const text = (...candidates: unknown[]) =>
  candidates.find((one): one is string => typeof one === 'string' && one !== '');

const records = <Entry>(list: unknown) => recordsIn(list) as Entry[];

/** A default that came with the form, as an author would have typed it. */
function typedText(value: unknown): string {
  if (Array.isArray(value)) return value.map(typedText).filter(Boolean).join(',');
  return ['string', 'number', 'boolean'].includes(typeof value) ? String(value) : '';
}

export function readDefaultValueBuild(field: FormField): DefaultValueBuild {
  const { defaultValueBuild } = metaOf(field);
  const build = isRecord(defaultValueBuild) ? defaultValueBuild : formulaWithoutRecord(field);
  const present = field.type === 'range' ? undefined : (field.value ?? field.default ?? field.defaultValue);
  return {
    mode: MODES.includes(build.mode) ? (build.mode as DefaultValueMode) : 'custom',
    text: typeof build.text === 'string' ? build.text : typedText(present),
    formula: text(build.formula) ?? '',
    linkage: text(build.linkage) ?? '',
    quickPreset: text(build.quickPreset, build.preset, presetOf(field.widget)) ?? '',
    formulaTokens: records<FormulaToken>(build.formulaTokens),
    quickRules: records<LinkageRule>(build.quickRules).filter(({ conditions }) => Array.isArray(conditions)),
    ...(isRecord(build.reaction) && { reaction: build.reaction as ReactionRule }),
    ...(isRecord(build.kept) && { kept: build.kept as DefaultValueBuild['kept'] }),
  };
}

/** A formula that came with the form, from the assistant or a file, is edited like one that was made here. */
function formulaWithoutRecord({ reactions }: FormField): PlainRecord {
  const { dependencies, fulfill } = firstRule(reactions) ?? {};
  const value = fulfill?.state?.value;
  return value === undefined ? {} : { mode: 'formula', reaction: { dependencies, fulfill: { state: { value } } } };
}

/**
 * The patch of the field for a change of the author's inputs. Rules that were written by hand stay, but for `replaced`,
 * which the author has just edited.
 */
export function changeDefaultValue(
  field: FormField,
  change: Partial<DefaultValueBuild>,
  replaced?: ReactionRule,
): PlainRecord {
  const previous = readDefaultValueBuild(field);
  const mode = change.mode ?? previous.mode;
  const isRuled = mode === 'formula' || mode === 'linkage';
  const built = { ...previous.kept, [previous.mode]: previous.reaction };
  const reaction = 'reaction' in change ? change.reaction : isRuled ? built[mode] : undefined;
  const kept = pickBy(built, (rule, of) => rule && of !== mode);
  const { reaction: _taken, kept: _before, ...next } = { ...previous, ...change, mode };
  const own = removeBuiltReaction(firstRule(field.reactions), previous.reaction ?? replaced);
  return {
    'x-meta-build': {
      ...metaOf(field),
      defaultValueBuild: { ...next, ...(reaction && { reaction }), ...(!isEmpty(kept) && { kept }) },
    },
    reactions: withFirstRule(field.reactions, mergeReactions(own, reaction)),
    value: mode === 'custom' ? next.text : undefined,
    default: undefined,
    defaultValue: undefined,
  };
}

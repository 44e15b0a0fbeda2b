/** The form of a digital employee, and its record. */

import { joinLists, joinValues } from '../../kernel/join';
import type { Say, TextIn } from '../../locales/texts';
import type { DigitalEmployee, DigitalEmployeeValues } from '../../services/agent/people';
import { quietAgentApi } from '../../services/agent/quietApi';
import { saveChanges } from '../../shell/ui/saving/saveChanges';
import { linesOf, trimmed } from '../parts/lines';

/**
 * The stored list of questions is replaced by one text, since it is edited in a single text area.
 * `employeeForm` joins the list and `employeePayload` splits it again.
 */
export interface EmployeeForm extends Omit<DigitalEmployeeValues, 'suggested_questions'> {
  /** A question on each line. */
  suggested_questions_text?: string;
}

/** Those that can be edited; records may have more. */
const TAGS = 3;

/**
 * Ties the keys of the steps to texts that exist, so a step without a title does not compile. The
 * field names below are checked against the form in the same way.
 */
type Step = TextIn<'pages/digitalEmployees', 'steps'>;

/** The steps of the editor, with the fields that each holds. */
export const STEPS = [
  {
    key: 'person',
    fields: [
      'name',
      'nickname',
      'avatar',
      'employee_no',
      'position',
      'display_category',
      'capability_tags',
      'description',
    ],
  },
  { key: 'role', fields: ['role', 'goal', 'persona', 'instructions', 'default_llm_model'] },
  { key: 'abilities', fields: ['default_tools_enabled', 'knowledge_bases', 'skills', 'connectors'] },
  { key: 'greeting', fields: ['welcome_text', 'suggested_questions_text'] },
  { key: 'channels', fields: [] },
] satisfies { key: Step; fields: (keyof EmployeeForm)[] }[];

/**
 * The index of the step that holds a field: 'position' gives 0, 'goal' gives 1. A field in no step
 * is found at -1 and raised to 0, and so is undefined, which the editor passes when an error has
 * no name.
 */
export const stepOf = (field: string | number | undefined): number =>
  Math.max(
    0,
    STEPS.findIndex(({ fields }) => (fields as string[]).includes(String(field))),
  );

/**
 * Called without a record it gives the blank form of a new employee. Tags are padded to three
 * places, so ['a'] becomes ['a', '', ''], while five stay five. Default tools count as on unless
 * they are stored as false. Fields are picked one by one, which keeps whatever else a record has
 * out of the payload.
 */
export function employeeForm(employee: Partial<DigitalEmployee> = {}): EmployeeForm {
  const tags = employee.capability_tags ?? [];
  return {
    name: employee.name ?? '',
    nickname: employee.nickname ?? '',
    employee_no: employee.employee_no ?? '',
    avatar: employee.avatar ?? '',
    position: employee.position ?? '',
    display_category: employee.display_category || undefined,
    capability_tags: Array.from({ length: Math.max(TAGS, tags.length) }, (_, place) => tags[place] ?? ''),
    description: employee.description ?? '',
    role: employee.role ?? '',
    goal: employee.goal ?? '',
    persona: employee.persona ?? '',
    instructions: employee.instructions ?? '',
    default_llm_model: employee.default_llm_model || undefined,
    welcome_text: employee.welcome_text ?? '',
    suggested_questions_text: (employee.suggested_questions ?? []).join('\n'),
    default_tools_enabled: employee.default_tools_enabled !== false,
    knowledge_bases: employee.knowledge_bases ?? [],
    skills: employee.skills ?? [],
    connectors: employee.connectors ?? [],
  };
}

/**
 * Taking the text of questions out of the rest keeps it from being sent under a name that only the
 * form uses. Tags lose their padding here: [' ', 'x ', ''] becomes ['x']. A cleared model is sent
 * as an explicit null.
 */
export function employeePayload({ suggested_questions_text, ...form }: EmployeeForm): DigitalEmployeeValues {
  return {
    ...form,
    name: trimmed(form.name),
    nickname: trimmed(form.nickname),
    employee_no: trimmed(form.employee_no),
    avatar: trimmed(form.avatar),
    position: trimmed(form.position),
    display_category: trimmed(form.display_category),
    description: trimmed(form.description),
    welcome_text: trimmed(form.welcome_text),
    persona: trimmed(form.persona),
    instructions: trimmed(form.instructions),
    capability_tags: (form.capability_tags ?? []).map((tag) => String(tag ?? '').trim()).filter(Boolean),
    default_llm_model: form.default_llm_model || null,
    suggested_questions: linesOf(suggested_questions_text),
  };
}

/**
 * Saves what is new in an employee, whom the server takes whole. `known` is what the form was filled with. Nothing when a
 * colleague's work in him shall stay.
 */
export async function changeEmployee(
  known: DigitalEmployee,
  value: DigitalEmployeeValues,
  t: Say<'pages/digitalEmployees'>,
): Promise<DigitalEmployee | undefined> {
  const { id } = known;
  // Leads a record through the form and back, so that it has the shape of what the user submits. A
  // nickname missing in the record and one left blank both become '', and no change is seen where
  // none was made.
  const valuesOf = (employee: DigitalEmployee) => employeePayload(employeeForm(employee));
  // The whole employee on which the next write is built. It starts as the known one and is
  // replaced by each reading.
  let latest = valuesOf(known);
  let saved: DigitalEmployee | undefined;
  await saveChanges({
    record: `employee ${id}`,
    known: latest,
    value,
    // Returns the raw record, which `partsOf` converts for the comparison, and keeps the converted
    // one for `write` on the way.
    async read() {
      const employee = await quietAgentApi.getDigitalEmployee(id);
      latest = valuesOf(employee);
      return employee;
    },
    partsOf: valuesOf,
    async write(changes) {
      // The server replaces the whole employee, so the changes are laid over the latest values. If
      // only `goal` is in `changes` and a colleague has meanwhile altered `role`, his `role` is
      // sent along unharmed; sending the form as it stands would undo it.
      saved = await quietAgentApi.updateDigitalEmployee(id, { ...latest, ...changes });
      return saved;
    },
    nameOf: {
      name: t('fields.name'),
      nickname: t('fields.nickname'),
      employee_no: t('fields.employeeNo'),
      position: t('fields.position'),
      display_category: t('fields.category'),
      capability_tags: t('fields.tags'),
      description: t('fields.description'),
      role: t('fields.role'),
      goal: t('fields.goal'),
      persona: t('fields.persona'),
      instructions: t('fields.instructions'),
      default_llm_model: t('fields.model'),
      default_tools_enabled: t('fields.defaultTools'),
      knowledge_bases: t('fields.knowledge_bases'),
      skills: t('fields.skills'),
      connectors: t('fields.connectors'),
      welcome_text: t('fields.welcomeText'),
      suggested_questions: t('fields.suggestedQuestions'),
    },
    join: {
      capability_tags: joinLists(),
      suggested_questions: joinLists(),
      knowledge_bases: joinValues,
      skills: joinValues,
      connectors: joinValues,
    },
    always: true,
  });
  // Still undefined when `write` was never called. The editor takes that as not saved and stays
  // open.
  return saved;
}

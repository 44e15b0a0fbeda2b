/** The form of a digital employee, and its record. */
import type { DigitalEmployee, DigitalEmployeeValues } from '../../services/agent/people';
import { linesOf, trimmed } from '../parts/lines';

export interface EmployeeForm extends Omit<DigitalEmployeeValues, 'suggested_questions'> {
  /** A question on each line. */
  suggested_questions_text?: string;
}

const TAGS = 3;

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
] satisfies { key: string; fields: (keyof EmployeeForm)[] }[];

export const stepOf = (field: string | number | undefined): number =>
  Math.max(
    0,
    STEPS.findIndex(({ fields }) => (fields as string[]).includes(String(field))),
  );

export function employeeForm(employee: Partial<DigitalEmployee> = {}): EmployeeForm {
  return {
    name: employee.name ?? '',
    nickname: employee.nickname ?? '',
    employee_no: employee.employee_no ?? '',
    avatar: employee.avatar ?? '',
    position: employee.position ?? '',
    display_category: employee.display_category || undefined,
    capability_tags: [...(employee.capability_tags ?? []), ...Array<string>(TAGS).fill('')].slice(0, TAGS),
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

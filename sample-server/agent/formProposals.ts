/** What the assistant of the form designer proposes: a form of its own, or a change of the one that it is shown. */
import type { FormField, FormSchema } from '../../renderer/contracts/form';
import { recordOf } from '../../renderer/kernel/records';
import { languageOf, said } from './figures';
import { isAsked, textIn } from './requests';
import { begin, finish, type Say, type Script, sayIn, type Texts } from './stage';

/**
 * Proposed whole when the form is still empty; otherwise only its missing fields are added. The
 * reactions refer to `leave_period` and `leave_type` by key, so renaming either key means changing
 * its `source` too. `days` counts both ends: from the 3rd to the 5th the difference is 2, plus 1
 * makes 3. Without a period it is null.
 */
const leaveForm: FormSchema = {
  type: 'object',
  title: '请假单',
  displayType: 'column',
  column: 2,
  properties: {
    applicant: {
      type: 'string',
      title: '申请人',
      widget: 'employeePicker',
      required: true,
      'x-meta-build': { defaultValueBuild: { mode: 'quick', quickPreset: 'currentUser' } },
    },
    leave_type: {
      type: 'string',
      title: '请假类型',
      widget: 'select',
      required: true,
      enum: ['年假', '事假', '病假', '其他'],
    },
    leave_period: { type: 'range', title: '请假时间', widget: 'dateRange', format: 'date', required: true },
    days: {
      type: 'number',
      title: '天数',
      widget: 'inputNumber',
      readOnly: true,
      reactions: {
        dependencies: [{ source: 'leave_period', property: 'value', name: 'period' }],
        fulfill: { state: { value: '{{ $deps.period ? $fn.DAYS($deps.period[1], $deps.period[0]) + 1 : null }}' } },
      },
    },
    certificate: {
      type: 'array',
      title: '病假证明',
      widget: 'imageUpload',
      reactions: {
        dependencies: [{ source: 'leave_type', property: 'value', name: 'leave_type' }],
        fulfill: { state: { visible: "{{ $deps.leave_type === '病假' ? true : false }}" } },
      },
    },
    reason: { type: 'string', title: '请假事由', widget: 'textArea', width: '100%' },
  },
};

/**
 * `words` is matched against lower-cased text. `key` is the stem of the new property's key, and
 * `field` is a template without a title, because `addField` takes the title from the request.
 */
interface FieldKind {
  key: string;
  words: RegExp;
  field: Omit<FormField, 'title'>;
}

const fieldKind = (key: string, words: Texts, field: Omit<FormField, 'title'>): FieldKind => ({
  key,
  words: said(words),
  field,
});
/**
 * Both ends are anchored: a 1 and exactly ten more digits, so a twelfth digit or a space fails.
 */
const PHONE = { pattern: '^1\\d{10}$', message: '请输入 11 位手机号' };
/** By the words in a field's name, or in the request for it. */
const KINDS: FieldKind[] = [
  fieldKind(
    'phone',
    { zh: '手机号?码?|电话号?码?', en: '(?:mobile |cell )?phones?(?: numbers?)?|mobile' },
    { type: 'string', widget: 'input', rules: [PHONE] },
  ),
  fieldKind(
    'email',
    { zh: '电子邮[箱件]|邮箱|邮件', en: 'e-?mails?(?: address(?:es)?)?' },
    { type: 'string', widget: 'input' },
  ),
  fieldKind(
    'person',
    { zh: '负责人|经办人|申请人|员工|人员', en: 'persons?|employees?|applicants?|owners?|colleagues?' },
    { type: 'string', widget: 'employeePicker' },
  ),
  fieldKind('department', { zh: '部门', en: 'departments?' }, { type: 'array', widget: 'departmentPicker' }),
  fieldKind('picture', { zh: '图片|照片', en: 'pictures?|photos?|images?' }, { type: 'array', widget: 'imageUpload' }),
  fieldKind('file', { zh: '附件|文件', en: 'files?|attachments?|uploads?' }, { type: 'array', widget: 'upload' }),
  fieldKind(
    'note',
    { zh: '备注|说明|描述|多行文本', en: 'remarks?|notes?|comments?|descriptions?|long text' },
    { type: 'string', widget: 'textArea' },
  ),
  fieldKind(
    'choice',
    { zh: '单选|下拉框?|选项|类型|类别|状态', en: 'choices?|drop-?downs?|options?|types?|categor(?:y|ies)|status' },
    { type: 'string', widget: 'select' },
  ),
  fieldKind(
    'switch',
    { zh: '开关|是否[\\p{Script=Han}]*', en: 'switch(?:es)?|check ?box(?:es)?|yes[- /]?(?:or )?no' },
    { type: 'boolean', widget: 'switch' },
  ),
  fieldKind(
    'date',
    { zh: '日期|时间|生日', en: 'dates?|days?|birthdays?|deadlines?' },
    { type: 'string', widget: 'date', format: 'date' },
  ),
  fieldKind(
    'number',
    {
      zh: '金额|数量|价格|单价|预算|年龄|人数|数字',
      en: 'amounts?|numbers?|quantit(?:y|ies)|prices?|budgets?|ages?|counts?',
    },
    { type: 'number', widget: 'inputNumber' },
  ),
  fieldKind(
    'text',
    { zh: '单行文本|文本框?|输入框|字段', en: 'text(?: field)?|inputs?|fields?' },
    { type: 'string', widget: 'input' },
  ),
];
/**
 * Fallback for a field that has a name but no recognisable kind. It is taken by position, so the
 * text kind has to stay last in `KINDS`. The order also decides between matches: "phone number"
 * fits both phone and number, and phone wins because it stands earlier.
 */
const TEXT = KINDS.at(-1)!;

/** "…: red, blue" */
const optionsIn = (message: string): string[] => {
  // Takes what follows the last colon, up to the end of the message. Without a colon the list is
  // empty, and the filter below turns that into no options at all.
  const [, list = ''] = /[:：]\s*([^:：]+)$/.exec(message) ?? [];
  return list
    .split(/[,，、;；/]|\s+(?:and|or)\s+/)
    .map((one) => one.trim())
    .filter(Boolean);
};

/**
 * Keeps a new field from overwriting one at the top level: if `phone` is taken, the next is
 * `phone_2`, then `phone_3`. Starting at 2 counts the plain key as the first.
 */
const freeKey = ({ properties }: FormSchema, key: string): string => {
  let free = key;
  for (let number = 2; Object.hasOwn(properties, free); number++) free = `${key}_${number}`;
  return free;
};

const capital = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

function addField(present: FormSchema, message: string, say: Say): Proposal | undefined {
  const options = optionsIn(message);
  // Cuts the options off, so that a word among them decides neither the name nor the kind of the
  // field.
  const request = options.length ? message.slice(0, message.search(/[:：]/)) : message;
  const named = textIn(request);
  const kindIn = (text = '') =>
    KINDS.flatMap((one) => {
      // The match is found in lower case but cut from the original text, so a title made from it
      // keeps the capitals that the user typed.
      const match = one.words.exec(text.toLowerCase());
      return match ? { one, word: text.slice(match.index, match.index + match[0].length) } : [];
    })[0];
  // A kind read from the field's own name goes before one read from the rest of the request.
  const found = kindIn(named) ?? kindIn(request);
  if (!named && !found) return undefined;
  const { one, word } = found ?? { one: TEXT, word: '' };
  const title = named ?? capital(word);
  // Listed options make a select of any kind: a date with a list after the colon becomes a choice,
  // and its key starts with `choice`. A choice without a list gets two placeholder options.
  const isChoice = options.length > 0 || one.key === 'choice';
  const choices = options.length ? options : [say('选项 1', 'Option 1'), say('选项 2', 'Option 2')];
  const own = isChoice ? { type: 'string' as const, widget: 'select', enum: choices } : one.field;
  const key = freeKey(present, isChoice ? 'choice' : one.key);
  const field: FormField = { ...own, title, ...(REQUIRED.test(message.toLowerCase()) && { required: true }) };
  return {
    schema: { ...present, properties: { ...present.properties, [key]: field } },
    done: say(`已在表单末尾加上“${title}”。`, `“${title}” stands at the end of the form now.`),
  };
}

interface Proposal {
  schema: FormSchema;
  done: string;
}

/**
 * These words also occur inside those of `OPTIONAL`: "非必填" contains "必填", and "not required"
 * contains "required". `changeField` therefore has to test `OPTIONAL` first.
 */
const REQUIRED = said({ zh: '必填|必须填', en: 'required|mandatory|must be filled' });
const OPTIONAL = said({ zh: '选填|非必填|不必填|可以不填', en: 'optional|not required' });
const RENAMED = said({ zh: '改名|改[成为]|叫做?', en: 'rename|call|change' });

type Fields = FormSchema['properties'];

/** The same fields with one changed, at whatever depth; nothing takes it out. */
const withField = (fields: Fields, wanted: string, change: (field: FormField) => FormField | undefined): Fields =>
  Object.fromEntries(
    Object.entries(fields).flatMap(([key, field]) => {
      const next = key === wanted ? change(field) : field;
      // A `change` that returns undefined removes the field, together with everything nested in
      // it.
      if (!next) return [];
      // Builds new objects on the way down instead of writing into the old ones, so the present
      // form stays as it was.
      return [[key, next.properties ? { ...next, properties: withField(next.properties, wanted, change) } : next]];
    }),
  );

/**
 * Flattens the form, each parent before its children, so that nested fields can be named in a
 * request as well.
 */
const allFields = (fields: Fields): [key: string, field: FormField][] =>
  Object.entries(fields).flatMap(([key, field]) => [
    [key, field] as [string, FormField],
    ...allFields(field.properties ?? {}),
  ]);

/** Takes out, renames or changes the field that a request names; nothing where it names none. */
function changeField(present: FormSchema, message: string, say: Say): Proposal | undefined {
  // The longest title found in the message wins. With fields "手机" and "手机号", "删除手机号" contains both
  // titles and means the second. Fields without a title can't be found this way.
  const [found] = allFields(present.properties)
    .filter(([, { title }]) => title && message.toLowerCase().includes(String(title).toLowerCase()))
    .sort(([, one], [, other]) => String(other.title).length - String(one.title).length);
  if (!found) return undefined;
  const [key, { title }] = found;
  const text = message.toLowerCase();
  const changed = (change: (field: FormField) => FormField | undefined, done: string): Proposal => ({
    schema: { ...present, properties: withField(present.properties, key, change) },
    done,
  });
  if (isAsked('remove', message)) return changed(() => undefined, say(`已删除“${title}”。`, `I removed “${title}”.`));
  if (OPTIONAL.test(text)) {
    return changed(
      (field) => ({ ...field, required: false }),
      say(`“${title}”可以不填了。`, `“${title}” may stay empty now.`),
    );
  }
  if (REQUIRED.test(text)) {
    return changed(
      (field) => ({ ...field, required: true }),
      say(`“${title}”现在必填。`, `“${title}” is required now.`),
    );
  }
  // Looks for the new name only behind the old title, so that the old title isn't taken for it.
  const name = textIn(message.slice(text.indexOf(String(title).toLowerCase()) + String(title).length));
  if (!RENAMED.test(text) || !name) return undefined;
  return changed(
    (field) => ({ ...field, title: name }),
    say(`“${title}”改名为“${name}”。`, `“${title}” is called “${name}” now.`),
  );
}

const LEAVE = said({ zh: '请假', en: 'leave (?:form|request|application)|(?:request|apply) for leave|time off' });

/** Leaves what there is: a whole form comes below it. */
function propose(message: string, present: FormSchema, say: Say): Proposal | undefined {
  // Comes before adding and changing, since "add a leave form" would otherwise be read as a
  // request for a single field.
  if (LEAVE.test(message.toLowerCase())) {
    const isEmpty = Object.keys(present.properties).length === 0;
    // Fields that the form already has under the same key keep their own definition and place; the
    // others follow at the end.
    const own = Object.entries(leaveForm.properties).filter(([key]) => !Object.hasOwn(present.properties, key));
    const properties = { ...present.properties, ...Object.fromEntries(own) };
    return {
      schema: isEmpty ? leaveForm : { ...present, properties },
      done: say(
        '请假单的字段已加好：选择病假时会要求上传证明，天数按请假时间自动计算。',
        'The fields of a leave request are there: sick leave asks for a certificate, and the days are counted by themselves.',
      ),
    };
  }
  // A message that asks both to add and to remove goes to `changeField`, which only touches fields
  // that exist.
  const isAdded = isAsked('add', message) && !isAsked('remove', message);
  return isAdded ? addField(present, message, say) : changeField(present, message, say);
}

export const formDesigner: Script = async (run, { message, contextCode }) => {
  const say = sayIn(languageOf(message));
  const step = await begin(run);
  const present = recordOf(contextCode && JSON.parse(contextCode)) as Partial<FormSchema>;
  // Fills in `type` and `properties` when the context lacks them, so the functions behind
  // `propose` can read `properties` without checking.
  const proposal = propose(message, { type: 'object', ...present, properties: present.properties ?? {} }, say);
  if (!proposal) {
    await run.type(
      step,
      say(
        '这个我还做不到，表单没有改动。我可以添加字段，按名称删除、改名或设为必填，也会做请假单。例如：“加一个手机号”、“把备注设为必填”、“加一个下拉：红、黄、蓝”。',
        'I can’t do that yet, and changed nothing. I can add fields, remove and rename those that you name, or make them required, and I know a leave form. For example: “add a phone number”, “make Remarks required”, “add a dropdown: red, yellow, blue”.',
      ),
    );
    // Ends before any tool event, so no preview appears when nothing was changed.
    return finish(run, step);
  }
  const { schema: form_config, done } = proposal;
  // Start and result of the tool share these ids, which is what ties the two events together.
  const call = { step_id: step, call_id: run.idOf('t', 1), activity_id: run.idOf('a', 1) };
  const artifacts = [{ type: 'form_config_preview', form_config }];
  const purpose = say('生成表单预览', 'Preview the form');
  await run.emit({ type: 'tool_start', ...call, tool_name: 'preview_form_config', purpose });
  await run.emit({ type: 'tool_result', ...call, status: 'success', duration: 0.6, artifacts });
  await run.type(step, `${done}\n\n`);
  await run.write(step, `\`\`\`json\n${JSON.stringify(form_config, null, 2)}\n\`\`\`\n`);
  return finish(run, step);
};

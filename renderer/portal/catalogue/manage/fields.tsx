/*
 * Builds the field lists for folders and for the three kinds of entry. Name comes first and note
 * last in both, and the fields proper to the kind stand between them. Addresses and contents come
 * from small factories, told which value they fill and whether it is required. On a home page the
 * chosen source decides which of them show, and the content for phones follows the kind of the
 * content for computers.
 */
import type { Say } from '../../../locales/texts';
import type { EntryType, PortalFolder } from '../../../services/portal';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { isWebAddress, validateExternalLinkParameterSettings } from '../linkParameters';
import { ContentSelect } from './ContentSelect';
import { LinkParameterRows } from './LinkParameterRows';
import type { Published } from './published';
import type { EntryForm, EntryKind } from './records';

type Translate = Say<'pages/dataPortalManagement'>;
type Named = Pick<EntryForm, 'name' | 'note'>;
type EntryField = SettingsField<EntryForm>;

/** What people enter of a folder. */
export type FolderForm = Pick<PortalFolder, 'name' | 'note' | 'default_expand'>;

/**
 * Typed with only the two values that folders and entries share, so both lists can use it. A name
 * made of blanks is refused.
 */
const nameField = (t: Translate): SettingsField<Named> => ({
  name: 'name',
  label: t('mingcheng'),
  placeholder: t('qingshurumingcheng'),
  rules: [{ required: true, whitespace: true, message: t('qingshurumingcheng') }],
  extraProps: { maxLength: 100 },
});

const noteField = (t: Translate): SettingsField<Named> => ({
  name: 'note',
  label: t('miaoshuxinxi'),
  type: 'textarea',
  placeholder: t('qingshurumiaoshuxinxi'),
  extraProps: { rows: 4, maxLength: 500 },
});

export const folderFields = (t: Translate): SettingsField<FolderForm>[] => [
  nameField(t),
  {
    name: 'default_expand',
    label: t('moren'),
    type: 'radio',
    options: [
      { value: true, label: t('zhankai') },
      { value: false, label: t('shouqi') },
    ],
  },
  noteField(t),
];

interface EntryFieldsOptions {
  kind: EntryKind;
  published: Published;
  /** Of an entry in a folder that is there already: its content can change, its kind can't. */
  type?: EntryType;
  /** What the entry shows now, by the names that it had when it was chosen. */
  names?: { pc?: string; mobile?: string };
}

/**
 * Only home pages use these two conditions, as only their form has a source to choose.
 */
const IS_CONTENT = { condition: { field: 'source', value: 'content' } };
const IS_LINK = { condition: { field: 'source', value: 'link' } };

export function entryFields(t: Translate, { kind, published, type, names }: EntryFieldsOptions): EntryField[] {
  const isHomepage = kind === 'homepage';
  // The label tells the two devices apart only on a home page; a link has a single address.
  const address = (name: 'pcLink' | 'mobileLink', isRequired: boolean): EntryField => ({
    name,
    label: t(isHomepage ? name : 'lianjie'),
    placeholder: 'https://',
    rules: [
      ...(isRequired ? [{ required: true, whitespace: true, message: t('qingshurulianjie') }] : []),
      {
        validator: async (_rule: unknown, value?: string) => {
          // An empty address passes here. Where one is required the rule above reports it, so
          // people don't get two messages for one gap.
          if (value?.trim() && !isWebAddress(value)) throw new Error(t('lianjiegeshi'));
        },
      },
    ],
    dependency: isHomepage ? IS_LINK : undefined,
  });
  const content = (name: 'pcContent' | 'mobileContent', isRequired: boolean): EntryField => ({
    name,
    label: t(isHomepage ? name : 'neirong'),
    type: 'custom',
    rules: isRequired ? [{ required: true, message: t('qingxuanzeneirong') }] : [],
    dependency: isHomepage
      ? { conditions: [IS_CONTENT.condition, { field: 'pcContent', operator: 'any' }] }
      : undefined,
    customRender(_field, form) {
      // Both devices show one kind, since the entry has one.
      const chosen = () => form.getFieldsValue(true) as EntryForm;
      // Content that isn't published any more has no record, so the type stored with the entry
      // stands in for it. No content gives undefined, which leaves the choice open to both kinds.
      const typeOf = (content?: string) =>
        content ? (published.records.find(({ key }) => key === content)?.entryType ?? chosen().type) : undefined;
      if (name === 'mobileContent') {
        // A type fixed by the caller wins; otherwise the list is narrowed to the kind that was
        // chosen for computers.
        return <ContentSelect published={published} type={type ?? typeOf(chosen().pcContent)} name={names?.mobile} />;
      }
      // If a report is replaced by a form, a report chosen for phones is emptied, because it would
      // be stored under the wrong kind. Another report leaves it alone, and so does clearing the
      // content for computers.
      const keepOneKind = (next?: string) => {
        const { mobileContent } = chosen();
        if (next && mobileContent && typeOf(next) !== typeOf(mobileContent))
          form.setFieldValue('mobileContent', undefined);
      };
      return <ContentSelect published={published} type={type} name={names?.pc} onChange={keepOneKind} />;
    },
  });
  const terminals: EntryField = {
    name: 'terminals',
    label: t('zhongduan'),
    type: 'checkbox',
    options: (['pc', 'mobile'] as const).map((value) => ({ value, label: t(`terminals.${value}`) })),
  };
  // Belongs to links only. The rows show once the switch is on.
  const passing: EntryField[] = [
    { name: 'passes', label: t('chuandicanshu'), type: 'switch' },
    {
      name: 'parameters',
      label: t('canshu'),
      type: 'custom',
      dependency: { condition: { field: 'passes', value: true } },
      rules: [
        {
          validator: async (_rule: unknown, rows: EntryForm['parameters']) => {
            // A list that was never touched is checked as an empty one. The result is a word for
            // the problem, from which the message is looked up.
            const problem = validateExternalLinkParameterSettings(rows ?? []);
            if (problem) throw new Error(t(`canshucuowu.${problem}`));
          },
        },
      ],
      customRender: () => <LinkParameterRows />,
    },
  ];
  const source: EntryField = {
    name: 'source',
    label: t('leixing'),
    type: 'radio',
    options: (['content', 'link'] as const).map((value) => ({ value, label: t(`leixings.${value}`) })),
    extraProps: { disabled: type !== undefined },
  };
  // Functions rather than lists, so only the fields of the kind in question are built.
  const own = {
    content: () => [content('pcContent', true), terminals],
    link: () => [address('pcLink', true), terminals, ...passing],
    homepage: () => [
      source,
      content('pcContent', true),
      content('mobileContent', false),
      address('pcLink', true),
      address('mobileLink', false),
    ],
  }[kind]();
  return [nameField(t), ...own, noteField(t)];
}

/*
 * Describes the form fields for public links and embed apps. A link has just the common fields, a
 * name and a service user, and an app adds its origins, token lifetime and output mode to them.
 * The rules here stop input that the payload built from the form could not repair.
 */
import { Input } from 'antd';
import type { Say } from '../../../locales/texts';
import type {
  DigitalEmployeeEmbedApp,
  DigitalEmployeePublicLink,
  PublicLinkValues,
} from '../../../services/agent/people';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { linesOf } from '../../parts/lines';
import { UserSelect } from '../../parts/UserSelect';
import { type AppForm, originOf, TOKEN_SECONDS } from './app';

type Translate = Say<'pages/digitalEmployees'>;
/**
 * The one stored value the common fields need, so an app fits here as well as a link.
 */
type Owned = Pick<DigitalEmployeePublicLink, 'service_user_name'>;

/**
 * A name of blanks is refused, because trimming it on saving would leave nothing.
 */
const common = (t: Translate, stored: Owned | undefined): SettingsField<PublicLinkValues>[] => [
  {
    name: 'name',
    label: t('fields.name'),
    rules: [{ required: true, whitespace: true, message: t('required.name') }],
    extraProps: { maxLength: 50 },
  },
  {
    name: 'service_user',
    label: t('embed.serviceUser'),
    tooltip: t('embed.serviceUserHint'),
    type: 'custom',
    rules: [{ required: true, message: t('required.serviceUser') }],
    // The field's value is service_user alone, so the stored name is passed separately; a new
    // record has none.
    customRender: () => <UserSelect name={stored?.service_user_name} />,
  },
];

export const linkFields = (t: Translate, link: DigitalEmployeePublicLink | undefined) => common(t, link);

/**
 * The token lifetime is limited to whole seconds from 300 to 86400.
 */
export function appFields(t: Translate, app: DigitalEmployeeEmbedApp | undefined): SettingsField<AppForm>[] {
  // Keeps a stored mode selectable even if it is not the usual one: "brief" gives "full" and
  // "brief", while "full" or an empty mode gives "full" alone.
  const modes = [...new Set(['full', ...(app?.output_mode ? [app.output_mode] : [])])];
  return [
    ...common(t, app),
    {
      name: 'allowed_origins_text',
      label: t('embed.origins'),
      type: 'custom',
      customRender: () => <Input.TextArea rows={3} placeholder="https://portal.example.com" />,
      rules: [
        { required: true, whitespace: true, message: t('required.origins') },
        {
          async validator(_rule, text: string) {
            const wrong = linesOf(text).find((origin) => !originOf(origin));
            if (wrong) throw new Error(t('embed.wrongOrigin', { origin: wrong }));
          },
        },
      ],
    },
    {
      name: 'token_ttl_seconds',
      label: t('embed.tokenSeconds'),
      type: 'inputNumber',
      addonAfter: t('embed.seconds'),
      rules: [{ required: true, message: t('required.tokenSeconds') }],
      extraProps: { min: TOKEN_SECONDS.least, max: TOKEN_SECONDS.most, precision: 0 },
    },
    {
      name: 'output_mode',
      label: t('embed.outputMode'),
      type: 'select',
      options: modes.map((value) => ({ value, label: value === 'full' ? t('embed.full') : value })),
    },
  ];
}

/*
 * Collects the settings of one public link in a modal form and hands them to the caller. The field
 * list is put together at each render from the item's note, its key warning, its pages and the
 * link being edited. FormModal starts from the link's own values or from those of a new link, and
 * on OK the chosen page is looked up among the loaded ones. Nothing is saved here: saving and
 * closing are up to the owner of onOk and onCancel.
 */
import { useTranslation } from 'react-i18next';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { type PublishableItem, usePagesOf } from '../item';
import { useKeyWarning } from '../useKeyWarning';
import { formOf, type LinkForm, NEW_LINK, type ShareRecord, VALIDITIES } from './links';

interface LinkDialogProps {
  item: PublishableItem;
  /** Absent for a new one. */
  link?: ShareRecord;
  /**
   * The page is undefined when the link opens the whole item, and also for an edit.
   */
  onOk(form: LinkForm, page: ShareRecord['submit_config']): Promise<void>;
  onCancel(): void;
}

/** How long a public link works, and whether it asks for a password. */
export function LinkDialog({ item, link, onOk, onCancel }: LinkDialogProps) {
  const { t } = useTranslation('pages/publishManage');
  const pages = usePagesOf(item);
  const warning = useKeyWarning(item);
  // Saving an edit sends no page, so the choice is offered for new links only. With three pages
  // the select has four options, the first with an empty value for the whole analysis; with one
  // page or none there is nothing to choose.
  const choosesPage = !link && pages.length > 1;
  /** Reports work out in the page what they show. */
  const sendsRows = item.kind !== 'form' && item.kind !== 'html';
  // An item's own note wins over the general one. An empty own note also wins, and then the field
  // is left out.
  const note = item.linkNote ?? (sendsRows ? t('shujutishi') : undefined);
  const shown = () => <span role="note">{note}</span>;
  const fields: SettingsField<LinkForm>[] = [
    ...(note ? [{ label: t('zhuyi'), type: 'custom' as const, customRender: shown }] : []),
    ...warning,
    ...(choosesPage
      ? [
          {
            name: 'page' as const,
            label: t('fenxiangneirong'),
            type: 'select' as const,
            options: [
              { value: '', label: t('zhengfenfenxi') },
              ...pages.map(({ id, name }) => ({ value: id, label: name })),
            ],
          },
        ]
      : []),
    {
      name: 'validity',
      label: t('youxiaoqi'),
      type: 'select',
      options: VALIDITIES.map((value) => ({ value, label: t(`validities.${value}`) })),
    },
    {
      name: 'expire_time',
      label: t('youxiaoqidao'),
      type: 'datePicker',
      dateFormat: 'YYYY-MM-DDTHH:mm:ssZ',
      extraProps: { showTime: { format: 'HH:mm' }, format: 'YYYY-MM-DD HH:mm' },
      rules: [{ required: true, message: t('qingxuanzeshijian') }],
      dependency: { condition: { field: 'validity', value: '1' } },
    },
    { name: 'protected', label: t('xuyaomima'), type: 'switch' },
    {
      name: 'password',
      label: t('mima'),
      extraProps: { type: 'password', maxLength: 64, autoComplete: 'new-password' },
      rules: [{ required: true, whitespace: true, message: t('qingshurumima') }],
      dependency: { condition: { field: 'protected', value: true } },
    },
  ];
  return (
    <FormModal<LinkForm>
      open
      title={t(link ? 'bianjilianjie' : 'xinjianlianjie')}
      width={440}
      fields={fields}
      formData={link ? formOf(link) : NEW_LINK}
      onCancel={onCancel}
      onOk={(form) => {
        // The empty value matches no page, so onOk gets undefined as its second argument.
        const page = pages.find(({ id }) => id === form.page);
        return onOk(form, page && { ad_hoc_page_id: page.id, ad_hoc_page_name: page.name });
      }}
    />
  );
}

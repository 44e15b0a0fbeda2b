/*
 * Shows a form dialog in which an announcement is written, and publishes what was entered. A
 * memoised field list describes the inputs to FormModal, which hands the finished Draft to publish
 * through onOk. The component keeps no state of its own: the parent opens it through trigger, is
 * asked to close it through closeModal, and learns from onPublished when its list is out of date.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { publishNotice } from '../../../services/notice';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { OrganisationPicker } from '../../../shell/ui/organisation/OrganisationPicker';

interface IssueNoticeProps {
  /** Opens the dialog. */
  trigger: boolean;
  closeModal(): void;
  onPublished(): void;
}

interface Draft {
  title: string;
  content: string;
  /**
   * Both receiver lists may be left out. Publishing then sends empty lists, which the
   * announcements table shows as t('suoyouren').
   */
  departments?: Id[];
  users?: Id[];
}

const MOST_CHARACTERS = 2000;

/** In which an announcement is written and published. */
export function IssueNotice({ trigger, closeModal, onPublished }: IssueNoticeProps) {
  const { t } = useTranslation(['pages/notice', 'common']);
  const message = useMessage();
  const fields = useMemo<SettingsField<Draft>[]>(
    () => [
      {
        name: 'title',
        label: t('biaoti'),
        rules: [{ required: true, whitespace: true, message: t('qingshurubiaoti') }],
        extraProps: { maxLength: 100 },
      },
      {
        name: 'content',
        label: t('neirong'),
        type: 'textarea',
        rules: [{ required: true, whitespace: true, message: t('qingshuruneirong') }],
        extraProps: { maxLength: MOST_CHARACTERS, showCount: true, autoSize: { minRows: 6, maxRows: 12 } },
      },
      {
        name: 'departments',
        label: t('jieshoubumen'),
        tooltip: t('liukong'),
        type: 'custom',
        customRender: () => <OrganisationPicker kind="department" multiple placeholder={t('common:qingxuanze')} />,
      },
      {
        name: 'users',
        label: t('jieshouren'),
        type: 'custom',
        customRender: () => <OrganisationPicker kind="member" multiple placeholder={t('common:qingxuanze')} />,
      },
    ],
    [t],
  );
  // Ids go out as numbers, so departments ['12'] become [12], and the title loses its outer spaces
  // while the content stays as typed. The `satisfies` clause makes the compiler complain when a
  // field is added to Draft but not to the request.
  async function publish({ title, content, departments = [], users = [] }: Draft): Promise<void> {
    // A rejection ends the function here, so success is not reported and closeModal is not called
    // for a failed announcement.
    await publishNotice({
      title: title.trim(),
      content,
      departments: departments.map(Number),
      users: users.map(Number),
    } satisfies Record<keyof Draft, unknown>);
    message.success(t('fabuchenggong'));
    closeModal();
    onPublished();
  }
  return (
    <FormModal<Draft> open={trigger} title={t('fabugonggao')} fields={fields} onOk={publish} onCancel={closeModal} />
  );
}

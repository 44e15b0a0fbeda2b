/*
 * Runs the two publication dialogs for a report or form: one to apply, one to withdraw. The parent
 * opens either through the ref, which first records the item concerned. After the server has
 * answered, both ways end in settle, which tells the parent the new status and has the message
 * count refreshed. The application's form is a component of its own that exists only while it is
 * open.
 */
import { type Ref, useImperativeHandle, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { MESSAGE_COUNT_EVENT } from '../../../services/message';
import { applyPublish, cancelPublish } from '../../../services/publishing';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { ownerOf, type PublishableItem, usePagesOf } from '../item';
import { useKeyWarning } from '../useKeyWarning';
import { usePublishFolders } from '../usePublishFolders';
import { type Application, publicationOf } from './application';
import { PublishPaths } from './PublishPaths';
import '../publishing.css';

export interface PublishHandle {
  open(item: PublishableItem): void;
  /** Takes an application back. */
  cancelOpen(item: PublishableItem): void;
}

interface PublishProps {
  /** 1 after an application; 0 once nobody asks for its publication any more. */
  onPublishSuccess(status: number): void;
  ref?: Ref<PublishHandle>;
}

/** Asks to put a report or form into the portal, or to take it out of there. */
export function Publish({ onPublishSuccess, ref }: PublishProps) {
  const { t } = useTranslation('pages/publishManage');
  const message = useMessage();
  // Shared by both dialogs and kept after closing; the next opening replaces it.
  const [item, setItem] = useState<PublishableItem>();

  /** Newer servers say what has become of it: what is published already stays so until a reviewer has agreed. */
  const settle = (status: number) => {
    onPublishSuccess(status);
    // Sent on the window, so listeners elsewhere can react without being known here.
    window.dispatchEvent(new Event(MESSAGE_COUNT_EVENT));
  };
  const application = useBasicModal();
  const withdrawal = useBasicModal({
    async onOk() {
      if (!item) return;
      // An answer without a status counts as 0, the application being gone. With a status such as
      // 1 another text is shown, as the withdrawal itself then still awaits a decision.
      const { publish_status: status = 0 } = (await cancelPublish(ownerOf(item), { id: item.id, params: {} })) ?? {};
      message.success(t(status ? 'yishenqingquxiao' : 'quxiaoshenqingchenggong'));
      settle(status);
    },
  });
  // The item is set before the dialog is shown, since title, text and request are taken from it.
  useImperativeHandle(ref, () => ({
    open(next) {
      setItem(next);
      application.show();
    },
    cancelOpen(next) {
      setItem(next);
      withdrawal.show();
    },
  }));

  // Mounting the form only while it is open makes each opening start afresh, with the hooks for
  // folders, pages and key warning run for the current item and no input left from the one before.
  return (
    <>
      {item && application.openState && (
        <ApplicationDialog
          item={item}
          onCancel={application.hide}
          onApplied={(status) => {
            // Reached only after the server has accepted the application; the dialog is closed
            // last.
            message.success(t('shenqingchenggong'));
            settle(status);
            application.hide();
          }}
        />
      )}
      <BasicModal title={t('quxiaoshenqing')} width={440} {...withdrawal.modalProps}>
        {t('quxiaoshenqingtishi', { name: item?.title })}
      </BasicModal>
    </>
  );
}

interface ApplicationDialogProps {
  item: PublishableItem;
  onApplied(status: number): void;
  onCancel(): void;
}

/**
 * Collects where, for which devices and with what remark the item is to be published, and sends
 * it. It closes nothing itself: onApplied leaves that to Publish, so a failed request doesn't get
 * as far as the closing there.
 */
function ApplicationDialog({ item, onApplied, onCancel }: ApplicationDialogProps) {
  const { t } = useTranslation('pages/publishManage');
  const folders = usePublishFolders('portal');
  const pages = usePagesOf(item);
  const warning = useKeyWarning(item);
  // The warning is a list of fields that may be spread in front. The choice of a page comes only
  // with two pages or more, and has an option for the entire item besides them.
  const fields: SettingsField<Application>[] = [
    ...warning,
    {
      name: 'paths',
      label: t('fabulujing'),
      type: 'custom',
      customRender: () => <PublishPaths folders={folders} title={item.title} />,
    },
    ...(pages.length > 1
      ? [
          {
            name: 'page' as const,
            label: t('fabuneirong'),
            type: 'select' as const,
            options: [
              { value: '', label: t('zhengfenfenxi') },
              ...pages.map(({ id, name }) => ({ value: id, label: name })),
            ],
          },
        ]
      : []),
    {
      name: 'terminals',
      label: t('zhongduan'),
      type: 'checkbox',
      options: ['pc', 'mobile'].map((value) => ({ value, label: t(`terminals.${value}`) })),
      rules: [{ required: true, type: 'array', min: 1, message: t('qingxuanzezhongduan') }],
    },
    { name: 'remark', label: t('beizhu'), type: 'textarea', extraProps: { maxLength: 500, rows: 3 } },
  ];
  return (
    <FormModal<Application>
      open
      title={t('shenqingfabu', { name: item.title })}
      width={600}
      fields={fields}
      formData={{ paths: [{ key: 1, publishName: item.title }], terminals: ['pc'], page: '' }}
      onCancel={onCancel}
      onOk={async (application) => {
        // The folder tree goes along with the form's values, because a path from the form holds
        // just the id of its folder.
        const params = { publish_info: publicationOf(application, folders.tree) };
        // An answer without a status means a plain application, hence 1, where a withdrawal falls
        // back to 0.
        const { publish_status = 1 } = (await applyPublish(ownerOf(item), { id: item.id, params })) ?? {};
        onApplied(publish_status);
      }}
    />
  );
}

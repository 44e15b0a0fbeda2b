/*
 * Lets a reviewer answer an application while seeing the item itself. The dialog starts from the
 * targets that were asked for, and the reviewer can change their folders, approve, or reject with
 * a reason. On OK, confirm hands over to accept or reject, which return false when input is
 * missing and true once the server has taken the answer. The parent hears about success through
 * onDone and about a refusal through onRefused; missing input only marks the fields and leaves the
 * dialog open.
 */
import { Descriptions, Form, Input, Radio } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { acceptPublishRequest, denyPublishRequest, type PublishRecord } from '../../../services/publishing';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { PublishedView } from '../../viewers/PublishedView';
import { FolderChoice } from '../FolderChoice';
import { usePublishFolders } from '../usePublishFolders';
import { approvedTargets, targetsOf } from './targets';
import { tellRefusal } from './tellRefusal';

interface ReviewDialogProps {
  /** An application to publish, or to withdraw a publication. */
  record: PublishRecord;
  /** After an answer that the server has taken. */
  onDone(): void;
  /** After one that it refused: a colleague may have been faster. */
  onRefused(): void;
  onCancel(): void;
}

/**
 * Compared with the record's type. The equal number below is compared with instance_type, so the
 * two can't be exchanged.
 */
const ASKS_TO_PUBLISH = 0;
const DATASHEET = 0;

/** The reviewer sees the item beside what is asked, and says yes, or no with a reason. */
export function ReviewDialog({ record, onDone, onRefused, onCancel }: ReviewDialogProps) {
  const { t } = useTranslation(['pages/publishManage', 'common']);
  const message = useMessage();
  const { id, instance_type, instance_id, instance_name, publish_info, user_name } = record;
  const asksToPublish = record.type === ASKS_TO_PUBLISH;
  // Datasheets are published into another folder tree than the other items.
  const folders = usePublishFolders(instance_type === DATASHEET ? 'data' : 'portal');
  // Copied from the record once, at mount; later changes of the record don't reach it, and
  // PublishList therefore keys the dialog by record id. Choosing a folder replaces one entry in a
  // new array and clears its old folder name.
  const [targets, setTargets] = useState(() => targetsOf(record));
  const [isApproved, setApproved] = useState(true);
  const [reason, setReason] = useState('');
  // Set by the first OK and never taken back. An empty reason is marked only from then on, while a
  // wrong folder is already marked once the tree has loaded.
  const [isChecked, setChecked] = useState(false);
  // Worked out at each render from the current choice and tree. Without a result the targets can't
  // be approved yet.
  const placed = approvedTargets(targets, folders.tree);

  // Folders matter only for publishing; a withdrawal can be accepted without them.
  async function accept(): Promise<boolean> {
    if (asksToPublish && !placed) return false;
    // The order of the spread counts. The empty note is a default that the application's own note
    // replaces, and the targets come last so that the reviewer's folders win. With the note 'x'
    // and one moved target, 'x' is kept and the new folder is sent. A withdrawal sends its
    // information unchanged.
    const info = asksToPublish ? { note: '', ...publish_info, targets: placed } : (publish_info ?? {});
    await acceptPublishRequest({ id, params: { publish_info: info } });
    message.success(t(asksToPublish ? 'fabuchenggong' : 'quxiaofabuchenggong'));
    return true;
  }
  async function reject(): Promise<boolean> {
    // A reason of blanks only counts as empty, and the trimmed text is what gets sent.
    const note = reason.trim();
    if (!note) return false;
    await denyPublishRequest({ id, params: { note } });
    message.success(t('bohuichenggong'));
    return true;
  }
  // Fields are marked before anything is sent. Then true closes through onDone, false leaves the
  // dialog as it is, and a failure goes to the catch.
  async function confirm(): Promise<void> {
    setChecked(true);
    try {
      if (await (isApproved ? accept() : reject())) onDone();
    } catch (failure) {
      // The parent reads its data again first, without waiting for the refusal to be explained.
      onRefused();
      await tellRefusal(message, t('shenheshibai'), failure);
    }
  }

  // Flags that are off or absent are filtered out: with pc_show true and mobile_show false only
  // 'pc' is left.
  const terminals = [publish_info?.pc_show && 'pc', publish_info?.mobile_show && 'mobile'].filter(Boolean);
  // Rows without content are dropped. With no terminal the joined text is empty, so that row
  // disappears too.
  const details = [
    { label: t('shenqingren'), children: user_name },
    { label: t('zhongduan'), children: terminals.map((terminal) => t(`terminals.${terminal}`)).join(t('jiange')) },
    { label: t('beizhu'), children: publish_info?.note },
  ].flatMap(({ label, children }) => (children ? [{ key: label, label, children }] : []));
  return (
    <BasicModal
      open
      title={`${t(asksToPublish ? 'shenqingfabu_lei' : 'shengqingquxiaofabu')} · ${instance_name}`}
      width="min(1200px, 94vw)"
      className="yqt-review"
      onOk={confirm}
      onCancel={onCancel}
    >
      <div className="yqt-review-body">
        <Form layout="vertical">
          <Descriptions column={1} size="small" items={details} />
          <Form.Item label={t('shenhe')}>
            <Radio.Group
              value={isApproved}
              onChange={({ target }) => setApproved(target.value)}
              options={[
                { value: true, label: t('tongyi') },
                { value: false, label: t('bohui') },
              ]}
            />
          </Form.Item>
          {isApproved && asksToPublish && (
            <Form.Item label={t('fabuweizhi')}>
              <div className="yqt-review-targets">
                {targets.map((target, place) => (
                  <div key={place}>
                    {targets.length > 1 && <p>{target.report_name}</p>}
                    <FolderChoice
                      folders={folders}
                      value={target.folder_id}
                      // The applicant may have named none, or one that is gone.
                      isMissing={(isChecked || folders.tree.length > 0) && !approvedTargets([target], folders.tree)}
                      onChange={(folder = '') =>
                        setTargets((all) => all.with(place, { ...target, folder_id: folder, folder_name: null }))
                      }
                    />
                  </div>
                ))}
              </div>
            </Form.Item>
          )}
          {!isApproved && (
            <Form.Item
              required
              label={t('neirongmiaoshu')}
              validateStatus={isChecked && !reason.trim() ? 'error' : undefined}
              help={isChecked && !reason.trim() ? t('common:qingshuru') + t('neirongmiaoshu') : undefined}
            >
              <Input.TextArea
                autoFocus
                rows={4}
                maxLength={500}
                aria-label={t('neirongmiaoshu')}
                value={reason}
                onChange={({ target }) => setReason(target.value)}
              />
            </Form.Item>
          )}
        </Form>
        <div className="yqt-review-preview">
          <PublishedView
            key={`${instance_id}:${publish_info?.ad_hoc_page_id ?? ''}`}
            type={instance_type}
            id={instance_id}
            pageId={publish_info?.ad_hoc_page_id}
          />
        </div>
      </div>
    </BasicModal>
  );
}

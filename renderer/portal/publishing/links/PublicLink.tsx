/*
 * Shows the public links of one item in a dialog and lets its owner create, change, delete and
 * copy them, or save their QR codes. A parent opens it through the ref, which stores the item and
 * shows the modal. The list is read from the server, and after a successful change it is read
 * again rather than patched. One piece of state, the edited entry, says both whether the link form
 * is open and whether saving creates or updates. Each row works out its address and picture for
 * itself and leaves editing and deleting to the list.
 */
import {
  CopyOutlined,
  DeleteOutlined,
  DownloadOutlined,
  EditOutlined,
  LockOutlined,
  PlusOutlined,
} from '@ant-design/icons';
import { Button, Empty, Skeleton, Tag } from 'antd';
import { type Ref, useEffect, useImperativeHandle, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { copyText } from '../../../platform/clipboard';
import { createShare, deleteShare, getShareList, updateShare } from '../../../services/share';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { changeWhole } from '../../../shell/ui/saving/changeWhole';
import { ownerOf, type PublishableItem } from '../item';
import { LinkDialog } from './LinkDialog';
import { expiryOf, isExpired, type LinkForm, NEW_SHARE, partsOf, type ShareRecord, shareAddressOf } from './links';
import { qrCodeOf, saveQrCode } from './qrCode';
import '../publishing.css';

export interface PublicLinkHandle {
  open(item: PublishableItem): void;
}

/** The addresses at which people outside the platform open a report or form. */
export function PublicLink({ ref }: { ref?: Ref<PublicLinkHandle> }) {
  const { t } = useTranslation('pages/publishManage');
  const [item, setItem] = useState<PublishableItem>();
  const dialog = useBasicModal();
  useImperativeHandle(ref, () => ({
    // Closing the dialog doesn't clear the item; the next call replaces it.
    open(next) {
      setItem(next);
      dialog.show();
    },
  }));
  return (
    <BasicModal
      title={t('gonggonglianjie', { name: item?.title })}
      width={680}
      showFooter={false}
      maskClosable
      {...dialog.modalProps}
    >
      {item && <Links item={item} />}
    </BasicModal>
  );
}

function Links({ item }: { item: PublishableItem }) {
  const { t } = useTranslation(['pages/publishManage', 'common']);
  const message = useMessage();
  const kind = ownerOf(item);
  // Takes a bare array as well as an object with results, and counts missing results as an empty
  // list. useLoaded calls it for the list, and save calls it without an argument to look up a
  // single link.
  const read = async (id = item.id) => {
    const answer = await getShareList<ShareRecord[] | { results?: ShareRecord[] }>({ [kind]: id }, kind);
    return Array.isArray(answer) ? answer : (answer.results ?? []);
  };
  const { value, hasFailed, reload } = useLoaded(item.id, read);
  // Undefined means that the form is closed, and an entry without a link means a new one. The
  // index is the row's place in the list; a new link gets the list's length, so 3 when there are
  // already three.
  const [edited, setEdited] = useState<{ link?: ShareRecord; index: number }>();

  // Runs when the form is confirmed. If a request throws, the lines after it are skipped, so
  // neither the success message nor the closing of the form takes place.
  async function save(form: LinkForm, submit_config?: ShareRecord['submit_config']): Promise<void> {
    const { link, index = 0 } = edited ?? {};
    // The validity becomes a point in time here: 'days7' gives now plus seven days, while '0'
    // gives null, which means no end. A password still in the form after the switch was turned off
    // is replaced by an empty one.
    const fields = {
      expire_time: expiryOf(form),
      protected: form.protected,
      password: form.protected ? form.password : '',
    };
    if (link) {
      const { sid } = link;
      const common = { index, type: 'edit', sid, shareAddress: shareAddressOf(link) };
      // partsOf brings the form's fields and a stored record into the same shape, with expire_time
      // as one part and access as the other. Protection and password belong together in access, so
      // that one is never handled without the other.
      const isSaved = await changeWhole({
        record: `link ${sid}`,
        known: link,
        payload: partsOf(fields),
        payloadOf: partsOf,
        // There is no call for a single link here, so the list is read again and searched by sid.
        // The result is undefined if the link has been deleted meanwhile.
        read: async () => (await read()).find((one) => one.sid === sid),
        // Spreads access back into protected and password, next to the index, the sid and the
        // address that go along with an edit.
        write: ({ expire_time, access }) => updateShare({ sid, data: { ...common, expire_time, ...access } }, kind),
        nameOf: { expire_time: t('youxiaoqi'), access: t('mima') },
      });
      // Without a saved change the edited entry stays set, so the form isn't closed and no success
      // is reported.
      if (!isSaved) return;
    } else {
      // A new link also gets the fixed rights of NEW_SHARE. submit_config is left out altogether
      // when no single page was chosen.
      const req = { ...fields, ...NEW_SHARE, ...(submit_config && { submit_config }) };
      await createShare({ id: item.id, req }, kind);
    }
    message.success(t(link ? 'lianjiebianjichenggong' : 'fenxiangchenggong'));
    setEdited(undefined);
    await reload();
  }
  const remove = (link: ShareRecord) =>
    showDeleteConfirm({
      title: t('shanchulianjie'),
      content: t('shanchulianjietishi'),
      // The message and the new reading come only after the server has deleted the link; a failure
      // skips both.
      async onOk() {
        await deleteShare({ sid: link.sid }, kind);
        message.success(t('common:shanchuchenggong'));
        await reload();
      },
    });

  // Tested before the value, so that a failed reading offers another try instead of a skeleton
  // that stays.
  if (hasFailed) return <LoadFailed onRetry={reload} />;
  if (!value) return <Skeleton active />;
  return (
    <div className="yqt-links">
      {value.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('meiyoulianjie')} />}
      {value.map((link, index) => (
        <Link
          key={link.sid}
          link={link}
          name={item.title}
          onEdit={() => setEdited({ link, index })}
          onDelete={() => remove(link)}
        />
      ))}
      <Button type="dashed" block icon={<PlusOutlined />} onClick={() => setEdited({ index: value.length })}>
        {t('xinjianlianjie')}
      </Button>
      {edited && <LinkDialog item={item} link={edited.link} onOk={save} onCancel={() => setEdited(undefined)} />}
    </div>
  );
}

interface LinkProps {
  link: ShareRecord;
  name: string;
  onEdit(): void;
  onDelete(): void;
}

function Link({ link, name, onEdit, onDelete }: LinkProps) {
  const { t } = useTranslation(['pages/publishManage', 'common']);
  const message = useMessage();
  // An address stored with the link wins; otherwise it is built from the sid.
  const address = shareAddressOf(link);
  const [code, setCode] = useState<string>();
  // Drawing the code takes time, and by then the row may be gone or have another address. The flag
  // set in the cleanup drops such a late picture. Without a picture both the image and its save
  // button are left out.
  useEffect(() => {
    let isShown = true;
    qrCodeOf(address).then(
      (picture) => isShown && setCode(picture),
      () => {}, // the address can be copied all the same
    );
    return () => {
      isShown = false;
    };
  }, [address]);
  // Both outcomes are handled here, so the click handler can ignore the promise.
  const copy = () =>
    copyText(address).then(
      () => message.success(t('fuzhichenggong')),
      () => message.error(t('fuzhishibai')),
    );
  return (
    <section className="yqt-link">
      {code && <img src={code} alt={t('erweima')} />}
      <div>
        <p className="yqt-link-address" title={address}>
          {address}
        </p>
        <p>
          {isExpired(link) ? (
            <Tag color="error">{t('yiguoqi')}</Tag>
          ) : (
            <span>
              {link.expire_time ? t('youxiaoqizhi', { time: formatTime(link.expire_time) }) : t('yongjiuyouxiao')}
            </span>
          )}
          {link.protected && (
            <Tag icon={<LockOutlined />} variant="filled">
              {t('mimabaohu')}
            </Tag>
          )}
          {link.submit_config?.ad_hoc_page_name && <Tag variant="filled">{link.submit_config.ad_hoc_page_name}</Tag>}
        </p>
        <div className="yqt-link-actions">
          <Button size="small" icon={<CopyOutlined />} onClick={() => void copy()}>
            {t('fuzhilianjie')}
          </Button>
          {code && (
            <Button size="small" icon={<DownloadOutlined />} onClick={() => void saveQrCode(code, name)}>
              {t('baocunerweima')}
            </Button>
          )}
          <Button size="small" type="text" icon={<EditOutlined />} aria-label={t('common:bianji')} onClick={onEdit} />
          <Button
            size="small"
            type="text"
            danger
            icon={<DeleteOutlined />}
            aria-label={t('common:shanchu')}
            onClick={onDelete}
          />
        </div>
      </div>
    </section>
  );
}

/*
 * Lists the conversations of the store's 'all' list with a checkbox each, and moves or deletes the
 * ticked ones together. The conversations live in the shared page store, while the ticks are a
 * local map from id to boolean; the ids handed to the store's actions are derived from both at
 * each render. Opening the drawer clears the ticks and reads the list anew. Both actions go
 * through one runner, which holds the busy flag, reports the outcome and clears the ticks after a
 * success.
 */
import { DeleteOutlined, FolderOutlined } from '@ant-design/icons';
import { Button, Checkbox, Drawer, Empty, Spin } from 'antd';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { feedback } from '../../../shell/core/feedback';
import { useDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { LoadMore } from '../../../shell/ui/list/LoadMore';
import { ChoiceMenu } from '../../../shell/ui/menu/ChoiceMenu';
import {
  deleteConversations,
  loadConversations,
  loadMoreConversations,
  loadRemainingConversations,
  moveConversations,
} from '../state/conversations';
import { NO_PAGES, useAgentPage, usePageState } from '../state/pageStore';
import { useFirstPart } from './useFirstPart';

interface BatchDrawerProps {
  isOpen: boolean;
  onClose(): void;
}

/** Moves or deletes several conversations at once. */
export function BatchDrawer({ isOpen, onClose }: BatchDrawerProps) {
  const { t } = useTranslation('pages/dataApplication');
  const page = useAgentPage();
  const { showDeleteConfirm } = useDeleteConfirm();
  const { items, hasMore, isLoading, total } = usePageState((state) => state.lists.all ?? NO_PAGES);
  const groups = usePageState((state) => state.groupList);
  const [selection, setSelection] = useState<Record<string, boolean>>({});
  const [isBusy, setBusy] = useState(false);
  // Going through the items drops ticks whose conversation is no longer listed, and keeps the
  // list's order. With items a, b, c and ticks {a: true, b: false, x: true} this gives [a].
  const selected = items.map(({ id }) => id).filter((id) => selection[id]);
  // Ticking every loaded item isn't enough while the server has more: 20 of 20 with hasMore set
  // shows the half-ticked state.
  const isAll = selected.length === items.length && !hasMore;
  // Limits what is rendered, not what is selected: the counts above are taken over all loaded
  // items.
  const { part, hasMore: isCut, showMore } = useFirstPart(items);

  // The drawer component stays mounted while closed, so the ticks of the last time would still be
  // there if opening didn't clear them.
  useEffect(() => {
    if (!isOpen) return;
    setSelection({});
    void loadConversations(page, 'all');
  }, [isOpen, page]);

  /** Also those that the user has not scrolled to. */
  async function selectAll(isChosen: boolean) {
    setBusy(true);
    // Clearing needs no reading, since a conversation that isn't loaded can't be ticked.
    if (isChosen) await loadRemainingConversations(page, 'all');
    // Read from the store again, because the outer items belong to the render before the await and
    // lack what was just loaded.
    const { items } = page.store.getState().lists.all ?? NO_PAGES;
    setSelection(Object.fromEntries(items.map(({ id }) => [id, isChosen])));
    setBusy(false);
  }

  // Handles the failure itself, so callers need no catch. After a failure the ticks stay for
  // another try; the user sees a general message, and the specific text goes to the console with
  // the error.
  async function run(change: () => Promise<void>, success: string, failure: string) {
    setBusy(true);
    try {
      await change();
      setSelection({});
      feedback?.message.success(success);
    } catch (error) {
      feedback?.message.error(t('aiAgent.batchFailed'));
      console.error(failure, error);
    } finally {
      setBusy(false);
    }
  }
  const handleBatchDelete = () => {
    if (!selected.length) return;
    showDeleteConfirm({
      itemName: `${selected.length} ${t('aiAgent.itemConversation', { count: selected.length })}`,
      // Deletes the ids that were ticked when the button was pressed, which is also the number
      // named in the question.
      onOk: () =>
        run(
          () => deleteConversations(page, selected),
          t('common:shanchuchenggong'),
          t('aiAgent.deleteConversationFailed'),
        ),
    });
  };
  const handleBatchMove = (group: string | null) =>
    run(() => moveConversations(page, selected, group), t('common:caozuochenggong'), t('aiAgent.moveFailed'));

  return (
    <Drawer
      open={isOpen}
      onClose={onClose}
      title={t('aiAgent.batchManage')}
      size={420}
      destroyOnHidden
      classNames={{ body: 'chat-sdk-batch' }}
      footer={
        <div className="chat-sdk-batch-foot">
          <span aria-live="polite">{t('common:yixuanzetiao', { total: selected.length })}</span>
          <ChoiceMenu
            disabled={!selected.length || isBusy}
            menu={{
              items: [
                ...groups.map(({ id, name }) => ({ key: String(id), label: name })),
                { key: '', label: t('aiAgent.noGroup') },
              ],
              // Menu keys are strings: group 7 arrives as '7', and the entry for no group has the
              // key '', which becomes null here.
              onClick: ({ key }) => void handleBatchMove(key || null),
            }}
          >
            <Button icon={<FolderOutlined />}>{t('aiAgent.moveToGroup')}</Button>
          </ChoiceMenu>
          <Button
            danger
            icon={<DeleteOutlined />}
            disabled={!selected.length}
            loading={isBusy}
            onClick={handleBatchDelete}
          >
            {t('common:shanchu')}
          </Button>
        </div>
      }
    >
      {items.length > 0 && (
        <Checkbox
          className="chat-sdk-batch-all"
          checked={isAll}
          indeterminate={selected.length > 0 && !isAll}
          onChange={({ target }) => void selectAll(target.checked)}
        >
          {t('aiAgent.selectAll', { total: Math.max(total, items.length) })}
        </Checkbox>
      )}
      {part.map(({ id, title, groupId }) => (
        <Checkbox
          key={id}
          checked={Boolean(selection[id])}
          onChange={({ target }) => setSelection((before) => ({ ...before, [id]: target.checked }))}
        >
          <span title={title}>{title}</span>
          {groupId && <small>{groups.find((group) => String(group.id) === String(groupId))?.name}</small>}
        </Checkbox>
      ))}
      {!items.length && (isLoading ? <Spin /> : <Empty description={t('aiAgent.noConversations')} />)}
      <LoadMore
        loaded={part.length}
        hasMore={isCut || hasMore}
        isLoading={!isCut && isLoading}
        onLoad={() => {
          showMore();
          // Loaded items that are still held back come first; the server is asked for more once
          // none are left.
          if (!isCut) loadMoreConversations(page, 'all');
        }}
      />
    </Drawer>
  );
}

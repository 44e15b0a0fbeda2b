/*
 * Takes a page out of a workspace, and asks its author beforehand. askToDelete changes nothing
 * itself: it warns and stops, or hands the removal to the dialog as what runs on confirmation.
 * withoutPage builds a new workspace and leaves the given one as it was.
 */
import type { TFunction } from 'i18next';
import type { AdHocPage } from '../../../../contracts/workspace';
import { feedback } from '../../../../shell/core/feedback';
import { showConfirm } from '../../../../shell/ui/dialog/showConfirm';
import { getComponentPageReferences, getNextVisiblePageId, isKnownPage } from '../../workspace/pages';
import type { Workspace } from '../useWorkspace';

/** Without a page. One that becomes active though it was hidden gets its tab back. */
export function withoutPage(workspace: Workspace, pageId: string): Workspace {
  const pages = workspace.pages.filter(({ id }) => id !== pageId);
  const next =
    workspace.activePageId === pageId
      ? getNextVisiblePageId(workspace.pages, pageId, [pageId])
      : workspace.activePageId;
  // If the search finds no page, the first known one is taken, even a hidden one, which is shown
  // below. This needs another known page to be left, as askToDelete makes sure.
  const activePageId = next ?? pages.find(isKnownPage)!.id;
  return {
    ...workspace,
    activePageId,
    pages: pages.map((page) => (page.id === activePageId && page.hidden ? { ...page, hidden: false } : page)),
  };
}

/** Asks before a page goes. One that others show stays, and so does the last one. */
export function askToDelete(page: AdHocPage, pages: readonly AdHocPage[], t: TFunction, remove: () => void): void {
  if (pages.filter(isKnownPage).length <= 1) return void feedback?.message.warning(t('lastPage'));
  const users = getComponentPageReferences(pages, page.id);
  // Only a component is held back by its references.
  if (page.pageKind === 'component' && users.length > 0) {
    const names = users.map(({ name }) => t('quoted', { name })).join(t('listSeparator'));
    return void feedback?.message.warning(t('componentInUse', { names }));
  }
  showConfirm({
    title: t('deletePage', { name: page.name }),
    content: t('deletePageText'),
    okText: t('common:shanchu'),
    cancelText: t('common:quxiao'),
    type: 'error',
    onOk: remove,
  });
}

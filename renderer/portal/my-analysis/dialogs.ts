import type { ComponentType, Ref } from 'react';
import type { Id } from '../../contracts/widget';

export interface PublicLinkHandle {
  open(id: Id, type?: number): void;
}

interface PublishedItem {
  id: Id;
  title: string;
}

export interface PublishHandle {
  open(item: PublishedItem): void;
  /** Takes an application back. */
  cancelOpen(item: PublishedItem): void;
}

/**
 * Dialogs that the page opens for its reports. Each puts itself in here in `renderer/portal/routes.tsx`; until it does,
 * the page has no button for it.
 */
export const analysisDialogs: {
  PublicLink?: ComponentType<{ ref: Ref<PublicLinkHandle> }>;
  /** The new status is 1 after an application, 0 after a withdrawal. */
  Publish?: ComponentType<{ ref: Ref<PublishHandle>; onPublishSuccess(status: number): void }>;
} = {};

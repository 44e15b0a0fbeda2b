import type { ComponentType, Ref } from 'react';
import type { Id } from '../../contracts/widget';

interface CreateProps {
  ref: Ref<{ open(kind: 1 | 2): void }>;
  /** The folder in which the new one stands. */
  folder?: Id;
  onCreated(): void;
}

interface PublicLinkProps {
  ref: Ref<{ open(id: Id, type?: string | number): void }>;
}

interface PublishProps {
  ref: Ref<{ open(report: { id: Id; title: string }): void; cancelOpen(report: { id: Id; title: string }): void }>;
  /** 1 after an application, 0 after a withdrawal. */
  onPublishSuccess(status: number): void;
}

/**
 * Dialogs that the page opens for its reports. Each adds itself in `renderer/portal/routes.tsx`; until it does, the page
 * has no button for it.
 */
export const analysisDialogs: {
  create?: ComponentType<CreateProps>;
  publicLink?: ComponentType<PublicLinkProps>;
  publish?: ComponentType<PublishProps>;
} = {};

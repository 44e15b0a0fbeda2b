/**
 * What other areas add to the agent pages. Each registers it in its `routes.tsx`, with code that loads when it is shown:
 *
 *   registerAnswerPart('chart', lazy(() => import('./charts/InlineChart')));    // the segments of that type in an answer
 *   registerSideView('html_bi', lazy(() => import('./html-bi/panel')));         // the artifacts of that kind beside it
 *
 * What nobody has registered is left out, with the buttons that would open it.
 */
import type { ComponentType } from 'react';

export interface AnswerPartProps<Message = unknown> {
  /** The segment's own configuration. */
  config: unknown;
  message?: Message;
}

export interface SideViewProps<Subject = unknown, Message = unknown> {
  subject: Subject;
  /** The message from which it was opened. */
  message?: Message;
  isMaximized: boolean;
  onToggleMaximize?(): void;
  onClose(): void;
}

const answerParts = new Map<string, ComponentType<AnswerPartProps>>();
const sideViews = new Map<string, ComponentType<SideViewProps>>();

export const registerAnswerPart = (type: string, part: ComponentType<AnswerPartProps>): void =>
  void answerParts.set(type, part);

export const getAnswerPart = (type: string) => answerParts.get(type);

export const registerSideView = <Subject>(kind: string, view: ComponentType<SideViewProps<Subject>>): void =>
  void sideViews.set(kind, view as ComponentType<SideViewProps>);

export const getSideView = (kind: string) => sideViews.get(kind);

/**
 * What other areas add to the agent pages, from a module that their `routes.tsx` imports:
 *
 *   registerAnswerPart('chart', InlineChart);            // draws the segments of that type inside an answer
 *   registerSideView('html_bi', HtmlBiPanel);            // shows the artifacts of that kind beside the conversation
 *
 * What nobody has registered is left out, with the buttons that would open it.
 */
import type { ComponentType } from 'react';
import type { Message } from '../core/types';

export interface AnswerPartProps {
  /** The segment's own configuration. */
  config: unknown;
  message?: Message;
}

export interface SideViewProps<Subject = unknown> {
  subject: Subject;
  /** The message from which it was opened. */
  message?: Message;
  isMaximized: boolean;
  onToggleMaximize(): void;
  onClose(): void;
}

const answerParts = new Map<string, ComponentType<AnswerPartProps>>();
const sideViews = new Map<string, ComponentType<SideViewProps>>();

function registerIn<View>(views: Map<string, View>, name: string, view: View): () => void {
  views.set(name, view);
  return () => {
    if (views.get(name) === view) views.delete(name);
  };
}

/** Returns the function that takes the part back. */
export const registerAnswerPart = (type: string, part: ComponentType<AnswerPartProps>) =>
  registerIn(answerParts, type, part);

export const getAnswerPart = (type: string) => answerParts.get(type);

export function registerSideView<Subject>(kind: string, view: ComponentType<SideViewProps<Subject>>): () => void {
  return registerIn(sideViews, kind, view as ComponentType<SideViewProps>);
}

export const getSideView = (kind: string) => sideViews.get(kind);

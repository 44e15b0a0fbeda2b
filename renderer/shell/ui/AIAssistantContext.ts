import { createContext } from 'react';

interface AIAssistant {
  showAIButton: boolean;
  setShowAIButton(show: boolean): void;
  /** The scope in which the assistant's side panel opens a conversation. */
  scope: string | null;
  setScope(scope: string | null): void;
}

/** How a layout tells the assistant's side panel what the page is about. */
export const AIAssistantContext = createContext<AIAssistant>({
  showAIButton: false,
  setShowAIButton() {},
  scope: null,
  setScope() {},
});

import { LmMessage } from '../../widgets/message/LmMessage';

const TYPES = ['success', 'warning', 'error', 'info'] as const;

interface Message {
  type?: (typeof TYPES)[number];
  /** Plain text. */
  text?: string;
  /** In milliseconds; 0 leaves the message until it is closed. */
  duration?: number;
  closeable?: boolean;
}

/** The short messages of all designers. */
export const customMessage = {
  show({ type = 'info', text = '', duration = 2000, closeable = false }: Message): () => void {
    const known = TYPES.includes(type) ? type : 'success';
    return LmMessage[known](text, Math.max(duration, 0) / 1000, { closable: closeable });
  },
};

import type { MessageChannel, Messages } from '../../bridge/channels';
import type { Platform } from '../platform/types';

/** Sends a message to every open window. */
export type Broadcast = <Channel extends MessageChannel>(channel: Channel, payload: Messages[Channel]) => void;

export function createBroadcast(platform: Pick<Platform, 'getWindows'>): Broadcast {
  return (channel, payload) => {
    for (const window of platform.getWindows()) window.send(channel, payload);
  };
}

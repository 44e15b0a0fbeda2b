import { useEffect, useState } from 'react';
import type { ServerEntry } from '../../../../bridge/records';
import { desktopBridge } from '../../core/bridge';
import { httpConfig } from '../../core/service';

/** The server that the next login goes to. The page's clients follow it. */
export function useActiveServer(): ServerEntry | undefined {
  const [server, setServer] = useState<ServerEntry>();
  useEffect(() => {
    const host = desktopBridge()?.server;
    if (!host) return;
    const read = async () => {
      await httpConfig.init();
      setServer((await host.getActive()) ?? undefined);
    };
    void read();
    return host.onChanged(() => void read());
  }, []);
  return server;
}

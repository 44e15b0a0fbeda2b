/*
 * Shows logo and title from the store and has the login settings read when the server's address
 * changes or the network comes back.
 */
import { useEffect } from 'react';
import type { ServerEntry } from '../../../../bridge/records';
import { getLoginSettings, selectLiteLoginLogo, selectShowLogo, useLoginTitle } from '../../core/loginSettings';
import { onBackOnline } from '../../core/networkStatus';
import { serverAddress } from '../../core/serverAddress';
import { useAppStore } from '../../core/store';
import './brand.css';

/** Logo and title as the server's administrators set them. */
export function LoginBrand({ server }: { server?: ServerEntry }) {
  const title = useLoginTitle();
  const logo = useAppStore(selectLiteLoginLogo);
  const showLogo = useAppStore(selectShowLogo);
  const address = server?.url;
  useEffect(() => {
    // Without a server there is nobody to ask.
    if (!address) return;
    const read = () => void getLoginSettings();
    read();
    // Stops the listening when the address changes or the page closes, so that readings do not
    // pile up.
    return onBackOnline(read);
  }, [address]);
  return (
    <div className="yqt-login-brand">
      {showLogo && <img src={logo ? serverAddress(logo) : './static/logo.svg'} alt="Logo" />}
      <h1>{title}</h1>
    </div>
  );
}

/*
 * Draws the login logo from settings in the app store, and by default asks for those settings when
 * mounted.
 */
import { type CSSProperties, useEffect } from 'react';
import { getLoginSettings, selectLiteLoginLogo, selectShowLogo } from '../../core/loginSettings';
import { serverAddress } from '../../core/serverAddress';
import { useAppStore } from '../../core/store';

interface LoginLogoProps {
  className?: string;
  style?: CSSProperties;
  autoFetchSettings?: boolean;
}

/** The logo that the organisation chose for its login page. */
export function LoginLogo({ className, style, autoFetchSettings = true }: LoginLogoProps) {
  const logo = useAppStore(selectLiteLoginLogo);
  const showLogo = useAppStore(selectShowLogo);
  useEffect(() => {
    if (autoFetchSettings) void getLoginSettings();
  }, [autoFetchSettings]);
  // Comes after the hooks, so the settings are requested even while the logo is hidden, and it can
  // appear once the store changes.
  if (!showLogo) return null;
  return <img className={className} style={style} src={logo ? serverAddress(logo) : './static/logo.svg'} alt="Logo" />;
}

import { type CSSProperties, useState } from 'react';
import { httpConfig } from '../core/service';
import './SkillIcon.css';

const SIZES: Record<string, number> = { card: 44, detail: 40, small: 20, tiny: 16 };
const TINTS = 6;

interface SkillIconProps {
  iconUrl?: string | null;
  displayName?: string;
  /** Chooses the tint behind the initial, so that it stays the same when the display name changes. */
  name?: string;
  size?: string;
  className?: string;
  style?: CSSProperties;
}

/** The picture of a skill or a digital employee, else its initial on a tint of its own. */
export function SkillIcon({ iconUrl, displayName, name, size = 'card', className, style }: SkillIconProps) {
  const [broken, setBroken] = useState<string>();
  const address = resolveIconUrl(iconUrl);
  const text = (displayName || name || '').trim();
  const box = SIZES[size] ?? SIZES.card;
  const sized = { width: box, height: box, fontSize: box! * 0.5, borderRadius: box! * 0.2, ...style };
  const classes = ['yqt-skill-icon', className].filter(Boolean).join(' ');
  if (address && address !== broken) {
    return <img className={classes} style={sized} src={address} alt={text} onError={() => setBroken(address)} />;
  }
  return (
    <span className={`${classes} yqt-skill-icon-tint-${tintOf(name || text)}`} style={sized} aria-hidden>
      {Array.from(text)[0]?.toUpperCase()}
    </span>
  );
}

function tintOf(text: string): number {
  return Array.from(text).reduce((sum, character) => sum + (character.codePointAt(0) ?? 0), 0) % TINTS;
}

/** The address at which a page can load a stored picture. */
export function resolveIconUrl<Value extends string | null | undefined>(
  iconUrl: Value,
  apiBaseUrl = httpConfig.getBaseUrl(),
): Value | string {
  const path = iconUrl?.trim();
  if (!path?.startsWith('/') || path.startsWith('//')) return path ?? iconUrl;
  const base = [apiBaseUrl, globalThis.location?.origin].find((address) => /^https?:\/\//i.test(address ?? ''));
  return base && URL.canParse(path, base) ? new URL(path, base).href : path;
}

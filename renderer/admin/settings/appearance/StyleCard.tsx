/*
 * Draws one login style as a radio choice with a small preview. The card has no state: title, logo
 * and selection come from shown, so edits that are not saved yet appear at once, and a choice is
 * reported through onSelect.
 */
import { serverAddress } from '../../../shell/core/serverAddress';
import type { Appearance, LoginStyle } from './appearance';
import './appearance.css';

interface StyleCardProps {
  style: LoginStyle;
  shown: Appearance;
  name: string;
  disabled: boolean;
  onSelect(): void;
}

/** One way in which the login can look, in small, with its own background. */
export function StyleCard({ style, shown, name, disabled, onSelect }: StyleCardProps) {
  // Taken by the card's own style, not the selected one, so each card keeps its own picture.
  const background = shown.backgrounds[style];
  return (
    <label className="yqt-login-style" data-kind={style}>
      <input type="radio" name="login-style" disabled={disabled} checked={shown.style === style} onChange={onSelect} />
      <span className="yqt-login-picture">
        {background && <img src={serverAddress(background)} alt="" />}
        <span>
          {shown.showLogo && (shown.logo ? <img src={serverAddress(shown.logo)} alt="" /> : <i />)}
          <b>{shown.title}</b>
          <i />
          <i />
          <i />
        </span>
      </span>
      {name}
    </label>
  );
}

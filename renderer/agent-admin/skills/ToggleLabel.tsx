import { Switch } from 'antd';
import type { ReactNode } from 'react';

interface ToggleLabelProps {
  isOn: boolean;
  isBusy: boolean;
  isDisabled?: boolean;
  onToggle(): void;
  children: ReactNode;
}

/** A switch as an entry of a menu, which stays open: the menu hears nothing of the click. */
export function ToggleLabel({ isOn, isBusy, isDisabled = false, onToggle, children }: ToggleLabelProps) {
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the switch in it has the keys
    // biome-ignore lint/a11y/noStaticElementInteractions: a larger target for the pointer
    <span
      className="yqt-admin-inline"
      onClick={(event) => {
        event.stopPropagation();
        if (!isDisabled && !isBusy) onToggle();
      }}
    >
      <Switch size="small" checked={isOn} loading={isBusy} disabled={isDisabled} />
      {children}
    </span>
  );
}

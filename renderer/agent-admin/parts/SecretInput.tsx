import { Input } from 'antd';
import { useState } from 'react';

/** What servers show and take for a secret that stays as it is. */
export const STORED_SECRET = '***';

interface SecretInputProps {
  id?: string;
  value?: string;
  onChange?(value: string): void;
  /** One is stored already: it stands behind a mask until something is typed. */
  isStored?: boolean;
  disabled?: boolean;
}

/** A secret that never comes back. The mask goes with the focus, so that nobody stores "***x", and returns to an empty field. */
export function SecretInput({ value = '', onChange, isStored = false, ...input }: SecretInputProps) {
  const [isFocused, setFocused] = useState(false);
  const typed = value === STORED_SECRET ? '' : value;
  const showsMask = isStored && !typed && !isFocused;
  return (
    <Input.Password
      {...input}
      autoComplete="new-password"
      visibilityToggle={!showsMask}
      value={showsMask ? STORED_SECRET : typed}
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
      onChange={({ target }) => onChange?.(target.value)}
    />
  );
}

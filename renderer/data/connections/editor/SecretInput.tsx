import { Input } from 'antd';
import { createContext, useContext } from 'react';
import type { Json } from '../../../contracts/widget';

/** The stored secrets as the server shows them: masked. */
export const StoredSecrets = createContext<Json>({});

interface SecretInputProps {
  id?: string;
  /** The credential's key. */
  name: string;
  value?: unknown;
  onChange?(value: unknown): void;
  label?: string;
}

/** A secret that is stored already stands behind its mask. What the user types takes its place; an emptied field gives it back. */
export function SecretInput({ name, value, onChange, label, ...input }: SecretInputProps) {
  const masked = useContext(StoredSecrets)[name];
  const isStored = masked !== undefined && masked !== '' && value === masked;
  return (
    <Input.Password
      {...input}
      autoComplete="new-password"
      placeholder={masked ? String(masked) : label}
      aria-label={label}
      disabled={!name}
      value={isStored ? '' : String(value ?? '')}
      onChange={({ target }) => onChange?.(target.value || masked)}
    />
  );
}

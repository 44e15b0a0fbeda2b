import { createContext, useContext } from 'react';
import type { LoginResult, OrgChoiceResult } from '../../../services/account';

export type FormMode = 'password' | 'phone' | 'register' | 'reset' | 'joinorg';

interface LoginPageState {
  type: FormMode | 'orgs';
  setType(type: FormMode | 'orgs'): void;
  /** Lets an account that is in no organisation join or create one. */
  accountToken?: string;
  setAccountToken(token: string): void;
  inviteCode: string;
  /** The page that sent the user to the login. */
  from?: string;
  /** Ends a login and enters the application. */
  selectOrgsSuccess(result: LoginResult | OrgChoiceResult): Promise<void>;
}

export const LoginContext = createContext<LoginPageState | undefined>(undefined);

export function useLoginPage(): LoginPageState {
  const state = useContext(LoginContext);
  if (!state) throw new Error('This belongs on the account login page');
  return state;
}

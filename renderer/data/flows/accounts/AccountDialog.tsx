/*
 * Creates and edits the accounts with which flows log in to an application. AccountDialog shows a
 * QR code for a new account of a suite application and a form for all else. The form loads its
 * schema, then either creates the account or changes the stored one, and may go on to test it or
 * hand it to `authorise`. A new account that must be saved before its address is known stays open
 * as `saved` and is from then on treated as an existing one.
 */
import { Alert, Button, QRCode, Spin } from 'antd';
import { useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Json } from '../../../contracts/widget';
import { createAuth, getFields, verif } from '../../../services/authorisation';
import { getSuiteCode } from '../../../services/flowScene';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { HeldFields } from '../../../shell/ui/saving/HeldFields';
import { NodeForm } from '../form/NodeForm';
import type { NodeFormHandle } from '../form/types';
import {
  type Account,
  type AccountApp,
  type AccountSchema,
  accountFields,
  accountOf,
  formOf,
  isSuite,
  isWorking,
  untouched,
} from './accountForm';
import { type AccountParts, changeAccount } from './stored';
import './accounts.css';

/**
 * The caller owns the visibility and the list; the dialog only reports through the callbacks.
 */
interface AccountDialogProps {
  open: boolean;
  app: AccountApp;
  /** Absent for a new one. */
  account?: Account;
  /**
   * Called with an account that is already stored, and after onClose, so it can't rely on the
   * dialog being open.
   */
  authorise(account: Account): Promise<void>;
  /** The list is to be read again. */
  onSaved(account?: Account): void;
  onClose(): void;
}

/** Makes or changes an account of an application. */
export function AccountDialog(props: AccountDialogProps) {
  const { t } = useTranslation('pages/flows');
  const { open, app, account, onClose, onSaved } = props;
  // Only a new account goes by code; an existing one of such an application is edited in the form.
  const isByCode = isSuite(app.key) && !account;
  // The code view isn't told when the phone has finished, so the list is read again on every
  // close, even if nothing was scanned.
  function close() {
    if (isByCode) onSaved();
    onClose();
  }
  return (
    <BasicModal
      open={open}
      title={t(account ? 'accounts.edit' : 'accounts.new', { name: app.label })}
      width={560}
      showFooter={false}
      onCancel={close}
    >
      {isByCode ? <SuiteCode api={app.key} /> : <AccountForm {...props} />}
    </BasicModal>
  );
}

/** Such an application is authorised on a phone. */
function SuiteCode({ api }: { api: string }) {
  const { t } = useTranslation('pages/flows');
  // The code stays in its loading state until there is an answer; after a failure it shows as
  // expired, and its refresh control loads again.
  const { value, hasFailed, reload } = useLoaded(api, (key) => getSuiteCode(String(key)));
  return (
    <div className="yqt-account-code">
      <QRCode
        value={value?.url ?? '-'}
        status={value ? 'active' : hasFailed ? 'expired' : 'loading'}
        onRefresh={() => void reload()}
      />
      {t('accounts.scan')}
    </div>
  );
}

/**
 * Holds one account from opening to closing. `given` is what the caller passed, `saved` what was
 * created here, and `opened` the account at the first render, which decides what schema is loaded.
 */
function AccountForm({ app, account: given, authorise, onSaved, onClose }: AccountDialogProps) {
  const { t } = useTranslation('pages/flows');
  const message = useMessage();
  const form = useRef<NodeFormHandle>(null);
  /** A new account whose address is known only now goes on as one that is changed. */
  const [saved, setSaved] = useState<Account>();
  const account = saved ?? given;
  // Undefined until a test has run here; only then does it outweigh the `valid` mark that the
  // account came with.
  const [works, setWorks] = useState<boolean>();
  // Undefined until the extra settings were confirmed, so that a save can tell untouched settings
  // from ones that were emptied.
  const [extra, setExtra] = useState<Json>();
  const [isExtraOpen, setExtraOpen] = useState(false);
  const [opened] = useState(given); // the fields of a new account stay after it was saved
  /** As it was saved last from here. */
  const known = useRef<AccountParts>(undefined);
  // The key rests on `opened`, not on `saved`, so creating an account doesn't load the schema
  // again and replace the fields under the user.
  const {
    value: schema,
    hasFailed,
    reload,
  } = useLoaded(`${app.key}/${opened?.id ?? ''}`, () =>
    getFields<AccountSchema>(opened ? { api: app.key, auth_id: opened.id } : { api: app.key }),
  );
  const hook = schema?.hook;
  // True while an application that verifies its address beforehand has nothing saved from this
  // form; setSaved ends it.
  const waits = Boolean(hook?.pre_verify) && !saved;
  const authType = schema?.auth_type ?? app.auth_type;
  // The address of the account just created comes first. While `waits` holds there is none, and
  // accountFields then leaves its field out. Otherwise the given account's address goes before the
  // general one of the hook.
  const address = saved?.auth_hook_url || (waits ? undefined : given?.auth_hook_url || hook?.url);
  const fields = useMemo(
    () =>
      accountFields(schema?.fields ?? [], {
        nameLabel: t('accounts.name'),
        name: given?.label || app.label,
        address,
      }),
    [schema, t, given?.label, app.label, address],
  );

  /** As the form shows it; the list behind the dialog may be newer. */
  const shown = saved ?? (opened && { ...opened, params: schema?.params });
  // Sends a stored account through the same form functions as typed input, so that defaults and
  // dropped empty values appear on both sides when changeAccount gets `known` and `value`.
  const partsOf = (one: Account): AccountParts => ({ ...untouched(one, fields, address), meta: one.meta ?? {} });

  // A rejected request counts as not working. The default id needs an account, which holds for the
  // button because it is rendered only with one.
  async function test(id = account!.id) {
    const isFine = await verif(id).then(isWorking, () => false);
    setWorks(isFine);
    if (isFine) message.success(t('accounts.works'));
  }
  const [isTesting, runTest] = useSingleRun(() => test());

  /** Whether what was typed is saved now. */
  async function change(one: Account): Promise<boolean> {
    // An invalid form ends here with false, before anything is sent.
    const filled = await form.current?.validate();
    if (!filled) return false;
    // The first save starts from the account as it was opened, a later one from what the previous
    // save returned, so the same edits aren't counted twice.
    const before = known.current ?? partsOf(one);
    // The form doesn't contain the extra settings, so they are added here: the confirmed ones, or
    // else those already stored.
    const value = { ...accountOf(filled.params), meta: extra ?? before.meta };
    const changed = await changeAccount({ api: app.key, id: one.id, known: before, value, partsOf });
    if (!changed) return false;
    known.current = changed;
    // Reached only after a successful change; the callers close, test or authorise afterwards.
    onSaved();
    return true;
  }

  const [isSaving, save] = useSingleRun(async () => {
    try {
      // With an account at hand this is a change, otherwise a creation. After a first save in this
      // dialog `shown` is the saved account, so pressing save again doesn't create a second one.
      if (shown) {
        if (!(await change(shown))) return;
        message.success(t('accounts.saved'));
        // The dialog closes unless the application has extra settings or `waits` holds; then it
        // stays and tests the account.
        if (!hook?.extra_setting && !waits) return onClose();
        return await test(shown.id);
      }
      const filled = await form.current?.validate();
      if (!filled) return;
      const data = accountOf(filled.params);
      const uid = hook?.uid;
      const created = await createAuth<Account>({ api: app.key, ...data, ...(uid && { uid }) });
      // Told before authorising or testing, so the list learns of the account even if either of
      // those fails.
      onSaved(created);
      if (authType === 'oauth2') {
        onClose();
        return await authorise(created);
      }
      if (!waits) return onClose();
      // Sets the address and mounts the form anew under another key, so that it starts from the
      // stored values and the address can be copied.
      setSaved(created);
      // The id is passed on because `account` in this run is still undefined; the new state is
      // seen only from the next render on.
      await test(created.id);
    } catch {
      // the HTTP client has told the user why; what was typed stays
    }
  });

  /** The provider's page works with what is stored, so that comes first. */
  const [isLeaving, authoriseAgain] = useSingleRun(async () => {
    try {
      // Invalid input or a failed change keeps the dialog open, and nobody is sent to the provider
      // with outdated data.
      if (!shown || !(await change(shown))) return;
      onClose();
      await authorise(shown);
    } catch {
      // the HTTP client has told the user why
    }
  });

  if (hasFailed) return <LoadFailed onRetry={reload} />;
  if (!schema) return <Spin className="yqt-account-wait" />;
  // A test made here outweighs the stored mark: with `valid` false the warning shows at first, and
  // goes once a test succeeds.
  const isRefused = works === false || (works === undefined && given?.valid === false);
  return (
    <>
      {saved && <Alert type="info" showIcon title={t('accounts.copyAddress')} />}
      {isRefused && <Alert type="warning" showIcon title={t('accounts.doesNotWork')} />}
      <HeldFields isHeld={isSaving || isLeaving}>
        <NodeForm
          key={saved ? 'saved' : 'first'}
          ref={form}
          nodeId={0}
          fields={fields}
          dynamicFields={[]}
          params={formOf(shown ?? { params: schema.params }, address)}
        />
      </HeldFields>
      <footer className="yqt-account-buttons">
        {account && authType === 'oauth2' && (
          <Button loading={isLeaving} onClick={() => void authoriseAgain()}>
            {t('accounts.authorise')}
          </Button>
        )}
        {account && (
          <Button loading={isTesting} onClick={() => void runTest()}>
            {t('accounts.test')}
          </Button>
        )}
        {account && hook?.extra_setting && (
          <Button onClick={() => setExtraOpen(true)}>{hook.extra_setting.button_label}</Button>
        )}
        <span />
        <Button onClick={onClose}>{t('common:quxiao')}</Button>
        <Button type="primary" loading={isSaving} onClick={() => void save()}>
          {t('common:baocun')}
        </Button>
      </footer>
      <ExtraSettings
        open={isExtraOpen}
        title={hook?.extra_setting?.button_label}
        fields={hook?.extra_setting?.fields ?? []}
        values={extra ?? account?.meta ?? {}}
        onDone={(values) => {
          // Confirmed settings are only held here until the account is saved. Cancelling brings no
          // values, so settings confirmed earlier stay.
          if (values) setExtra(values);
          setExtraOpen(false);
        }}
      />
    </>
  );
}

/**
 * The values are those confirmed last, or the stored ones when nothing was confirmed yet.
 */
interface ExtraSettingsProps {
  open: boolean;
  title?: string;
  fields: NonNullable<AccountSchema['fields']>;
  values: Json;
  /** Without values when it was cancelled. */
  onDone(values?: Json): void;
}

/** Settings of an application beside its login; they are saved with the account. */
function ExtraSettings({ open, title, fields, values, onDone }: ExtraSettingsProps) {
  const form = useRef<NodeFormHandle>(null);
  return (
    <BasicModal
      open={open}
      title={title}
      onCancel={() => onDone()}
      onOk={async () => {
        // Typed values are laid over the old ones, so settings without a field survive: {a: 1, b:
        // 2} with b typed as 3 becomes {a: 1, b: 3}. Invalid input leaves the dialog open.
        const filled = await form.current?.validate();
        if (filled) onDone({ ...values, ...filled.params });
      }}
    >
      <NodeForm ref={form} nodeId={0} fields={fields} dynamicFields={[]} params={values} />
    </BasicModal>
  );
}

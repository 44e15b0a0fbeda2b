/*
 * Supplies the dialogs for adding and editing an organisation, and the functions that open them.
 * Both openers read from the server before showing anything: add fetches the accounts to choose
 * administrators from, edit fetches the organisation anew. Saving an addition maps the chosen user
 * names to ids and sends one request, while saving a change goes through saveChanges with the
 * record as it was when the dialog opened. After either succeeds the caller's refresh is started
 * but not awaited.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { addOrgList, type ServerOrganisation, updateOrgList } from '../../../services/admin_orgList';
import { getAccountList } from '../../../services/admin_userManage';
import type { User } from '../../../shell/core/auth';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { getUserDisplayLabel } from '../../../shell/ui/userName';
import { adminIds, keyOf, quotaOf } from './organisationTree';

interface Draft {
  orgCode: string;
  orgName: string;
  reportUser: number | null;
  /** User names. */
  orgAdmin?: string[];
}

/**
 * An account as the tree-select needs it: the value is the user name that ends up in the draft,
 * the key is the id that is sent.
 */
interface Candidate {
  value: string;
  title: string;
  key: Id;
}

interface Options {
  /** Reads the organisations as they are now. */
  readAll(): Promise<ServerOrganisation[]>;
  refresh(): Promise<void>;
}

const EVERYBODY = 100_000;

/**
 * The part of a record that the edit form can change. Administrators are left out here and added
 * separately when writing.
 */
const editedPart = ({ code, name, bi_user_limit }: ServerOrganisation) => ({ code, name, bi_user_limit });

/**
 * Only page 1 is read, so its size has to cover all accounts. Those lacking an id or a user name
 * are dropped, since they could be neither chosen nor sent.
 */
async function readCandidates(): Promise<Candidate[]> {
  const { results } = await getAccountList<{ results: User[] }>({ p: 1, count: EVERYBODY });
  return results.flatMap((user) =>
    user.id && user.username ? { value: user.username, title: getUserDisplayLabel(user), key: user.id } : [],
  );
}

/** The dialogs in which an organisation is made and changed. */
export function useOrganisationDialogs({ readAll, refresh }: Options) {
  const { t } = useTranslation(['pages/administeredManage', 'common']);
  const message = useMessage();
  const [candidates, setCandidates] = useState<Candidate[]>([]);
  const [edited, setEdited] = useState<ServerOrganisation>();

  const adding = useBasicModal({
    async onOk({ orgCode, orgName, reportUser, orgAdmin = [] }: Draft) {
      // The form holds user names but the request wants ids. A name without a candidate adds
      // nothing to the list instead of an undefined entry.
      const ids = new Map(candidates.map(({ value, key }) => [value, key]));
      await addOrgList({
        code: orgCode.trim(),
        name: orgName.trim(),
        admins: orgAdmin.flatMap((name) => ids.get(name) ?? []),
        bi_user_limit: quotaOf(reportUser),
      });
      message.success(t('common:chuangjianchenggong'));
      void refresh();
    },
  });
  const editing = useBasicModal({
    async onOk({ orgCode, orgName, reportUser }: Draft) {
      // Nothing to save until edit has stored a record.
      if (!edited) return false;
      // Starts as the record from the opening of the dialog and is replaced by what read finds.
      // The write builds on it, so fields the user left alone and the administrators go back with
      // their newest known values, not those from when the form was filled.
      let latest = edited;
      const isSaved = await saveChanges({
        record: `organisation ${keyOf(edited)}`,
        known: editedPart(edited),
        value: { code: orgCode.trim(), name: orgName.trim(), bi_user_limit: quotaOf(reportUser) },
        async read() {
          const now = (await readAll()).find((one) => keyOf(one) === keyOf(edited));
          latest = now ?? edited;
          return now;
        },
        partsOf: editedPart,
        // The server takes the record whole, and the right from whoever is not named.
        write: (changes) =>
          updateOrgList({ ...editedPart(latest), ...changes, admins: adminIds(latest) }, edited.id ?? edited.code),
        nameOf: {
          code: t('columns.zuzhibianma'),
          name: t('columns.zuzhimingcheng'),
          bi_user_limit: t('columns.quanyi'),
        },
      });
      // Without a save there is no success message and no refresh.
      if (!isSaved) return false;
      message.success(t('common:baocunchenggong'));
      void refresh();
      return true;
    },
  });

  // Both forms share the basic fields; only the one for adding lets administrators be chosen. The
  // edit form has no such field, which is why its write must supply them from the record.
  const [addFields, editFields] = useMemo(() => {
    // A text of blanks alone fails the rule, which matters because both values are trimmed before
    // they are sent.
    const text = (name: keyof Draft, label: string, required: string): SettingsField<Draft> => ({
      ...{ name, label, placeholder: t('common:qingshuru'), group: t('messages.zuzhijibenxinxi') },
      rules: [{ required: true, whitespace: true, message: required }],
      extraProps: { maxLength: 50 },
    });
    const basic: SettingsField<Draft>[] = [
      text('orgCode', t('columns.zuzhibianma'), t('messages.orgCodeRequired')),
      text('orgName', t('columns.zuzhimingcheng'), t('messages.orgNameRequired')),
      {
        name: 'reportUser',
        label: t('columns.quanyi'),
        type: 'inputNumber',
        group: t('messages.zuzhiquanyifenpei'),
        rules: [{ required: true, message: t('messages.reportUserRequired') }],
        extraProps: { min: 0, precision: 0 },
      },
    ];
    const administrators: SettingsField<Draft> = {
      name: 'orgAdmin',
      label: t('columns.zuzhiguanliyuan'),
      type: 'tree-select',
      placeholder: t('common:qingxuanze'),
      group: t('messages.zuzhiguanliyuanshezhi'),
      rules: [{ required: true, message: t('messages.qingxuanzezuzhiguanliyuan') }],
      options: candidates,
      extraProps: {
        treeCheckable: true,
        allowClear: true,
        maxTagCount: 'responsive',
        showSearch: { treeNodeFilterProp: 'title' },
      },
    };
    return [[...basic, administrators], basic];
  }, [t, candidates]);

  return {
    async add() {
      // Loaded before the dialog opens, so the choices are there at once. If the request fails the
      // dialog stays closed and the rejection goes to the caller.
      setCandidates(await readCandidates());
      adding.show();
    },
    async edit(organisation: ServerOrganisation) {
      // Read anew because this record both fills the form and serves as the known state against
      // which the save is made.
      const now = (await readAll()).find((one) => keyOf(one) === keyOf(organisation));
      if (!now) return void refresh(); // somebody has deleted it meanwhile
      setEdited(now);
      editing.show();
    },
    dialogs: (
      <>
        <FormModal<Draft> title={t('actions.add')} fields={addFields} {...adding.modalProps} />
        <FormModal<Draft>
          title={t('actions.edit')}
          fields={editFields}
          formData={edited && { orgCode: edited.code, orgName: edited.name, reportUser: edited.bi_user_limit }}
          {...editing.modalProps}
        />
      </>
    ),
  };
}

/*
 * Opens the dialog that fits the module and saves its result into the principal's grant on the
 * target. Both dialogs go through save, which gives saveChanges the rules known at opening, the
 * new ones, and ways to read the present grant, join values and write. The write is queued through
 * grants.change, like the clicks in the table, and builds on the grant that was last read. The
 * dialog closes only after a successful save.
 */
import { useTranslation } from 'react-i18next';
import type { FormRights, GrantRecord } from '../../../contracts/grants';
import { joinRecords, joinValues } from '../../../kernel/join';
import { getExplicitPermissions } from '../../../services/permission';
import { grantOn } from '../../../shell/core/explicitPermissions';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { type SaveRequest, saveChanges } from '../../../shell/ui/saving/saveChanges';
import { getPermissionsKey } from '../catalogue';
import { cellOf, type Pair, saveChange } from '../change';
import { ownCodes } from '../GrantIndex';
import type { Grants } from '../useGrants';
import { joinColumnRules } from './columnRule';
import { FormDataPermissionModal, readRights } from './FormDataPermissionModal';
import { RowColumnPermissionModal, type SheetRules } from './RowColumnPermissionModal';

interface RuleDialogProps {
  module: string;
  grants: Grants<unknown>;
  /** As it was when the dialog was opened. */
  pair: Pair;
  /** The key of its row. */
  row: unknown;
  onClose(): void;
}

/**
 * Describes one save for either dialog. rulesOf cuts a grant down to the part being edited, and is
 * applied to the grant from the opening as well as to one read later, so both have the same shape.
 */
interface RuleChange<Rules extends object> extends Pick<SaveRequest<Rules>, 'join' | 'nameOf'> {
  rules: Rules;
  rulesOf(grant: GrantRecord): Rules;
  /** The grant also has codes, which stay. */
  hasCodes?: boolean;
  texts: { saved: string; failed?: string };
}

/**
 * Marks the one failure that save swallows. Being a unique symbol, it can't be confused with an
 * error from elsewhere.
 */
const REFUSED = Symbol('refused');

/** Sets what somebody sees of a data sheet, or what he may do with the records of a form. */
export function RuleDialog({ module, grants, pair, row, onClose }: RuleDialogProps) {
  const { t } = useTranslation('pages/permissions');
  const message = useMessage();
  const { principal, who, target } = pair;

  /** The codes that a row sets itself, with what a click has changed since the table was read. */
  function codesNow(grant: GrantRecord): GrantRecord {
    const all = getPermissionsKey(module);
    // A code without a saved click yields undefined and is skipped. If the grant denies 'read' and
    // a click has since allowed it, the pair ['read', 'allow'] is produced.
    const clicked = all.flatMap((code) => {
      const allowed = grants.savedState(cellOf(row, code));
      return allowed === undefined ? [] : [[code, allowed ? 'allow' : 'deny']];
    });
    // Clicked codes are spread last and so win over those in the grant.
    return { ...ownCodes(grant, all), ...Object.fromEntries(clicked) };
  }

  // Reads the grant on exactly this target. No entry there gives an empty grant, not an error.
  async function readGrant(): Promise<GrantRecord> {
    const query = { module, principal_type: principal.type, principal_id: principal.id };
    const { permissions } = await getExplicitPermissions(query, { isShown: false });
    // Folders and resources are numbered apart, so the id alone would not identify the target.
    const own = { target_type: target.isGroup ? ('folder' as const) : ('resource' as const), instance_id: target.id };
    return grantOn(own, permissions)?.permissions ?? {};
  }

  /** The dialog stays open unless the rules are there. */
  async function save<Rules extends object>(request: RuleChange<Rules>): Promise<void> {
    const { rules, rulesOf, join, nameOf, texts, hasCodes } = request;
    // Starts as the grant from the opening and is replaced by read, so that a write after a read
    // keeps what others have stored meanwhile.
    let { grant } = pair;
    const saved = await saveChanges<Rules, GrantRecord>({
      record: ['rights', module, principal.type, principal.id, target.isGroup, target.id].join(' '),
      known: rulesOf(grant),
      value: rules,
      async read() {
        grant = await readGrant();
        return grant;
      },
      partsOf: rulesOf,
      // The later spreads win: first the codes if the request has them, then the rules of the
      // current grant, then the changes.
      async write(changes) {
        // Put together when it goes out, after the clicks before it.
        const permissions = () => ({ ...(hasCodes && codesNow(grant)), ...rulesOf(grant), ...changes }) as GrantRecord;
        // Passed on as a function, so the permissions are computed when it is called and not when
        // it is handed over.
        const change = () => saveChange(module, { principal, target, grant }, { permissions: permissions() });
        // A falsy result becomes an exception, as saveChanges would otherwise take the write for
        // done.
        if (!(await grants.change(change, texts.failed))) throw REFUSED;
      },
      join,
      nameOf,
    }).catch((failure) => {
      // Swallowing REFUSED leaves saved undefined, so the next check returns and the dialog stays
      // open with its input. Other failures go on to the caller.
      if (failure !== REFUSED) throw failure; // the user has been told
    });
    if (!saved) return;
    message.success(texts.saved);
    onClose();
  }

  // A form's grant is written without hasCodes, so codes from the table are not added to it.
  if (module === 'form_data') {
    return (
      <FormDataPermissionModal
        who={who}
        form={target}
        grant={pair.grant}
        onCancel={onClose}
        onOk={(rules) =>
          save<FormRights>({
            rules,
            rulesOf: readRights,
            join: { operations: joinValues, fields: joinRecords() },
            nameOf: { operations: t('formData.operations'), scope: t('formData.scope'), fields: t('formData.field') },
            texts: { saved: t('messages.saveFormDataPermSuccess'), failed: t('messages.saveFormDataPermFail') },
          })
        }
      />
    );
  }
  return (
    <RowColumnPermissionModal
      principal={principal}
      who={who}
      sheet={target}
      grant={pair.grant}
      onCancel={onClose}
      onOk={(rules, fields) =>
        save<SheetRules>({
          rules,
          // Missing rules become null, so that no rule looks the same whether the grant omits it
          // or stores null.
          rulesOf: ({ row_permissions = null, col_permissions = null }) => ({ row_permissions, col_permissions }),
          hasCodes: true,
          join: { col_permissions: joinColumnRules(fields) },
          nameOf: { row_permissions: t('rowColumnModal.row'), col_permissions: t('rowColumnModal.column') },
          texts: { saved: t('messages.updatePermissionSuccess') },
        })
      }
    />
  );
}

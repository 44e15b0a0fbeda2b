/*
 * Shows the address book of one connection as a tree inside a modal. `ContactsDialog` only decides
 * whether the modal is open, while `Contacts` fetches the answer, keeps it in state and derives
 * both the tree and the summary counts from it. The first load asks for `refresh: false` and the
 * button asks for `refresh: true`. Loads can overlap or outlast the component, so a turn counter
 * lets only the latest one touch the state.
 */
import { ApartmentOutlined, HomeOutlined, ReloadOutlined, UserOutlined } from '@ant-design/icons';
import { Button, Empty, Spin, Tree } from 'antd';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type ExternalConnection, executeExternalConnectionCapability } from '../../../services/externalConnection';
import { failureText } from '../../../shell/core/failures';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { type ContactNode, type ContactsAnswer, contactsTree, countContacts } from './contacts';
import '../../../shell/ui/tree/tree.css';

/**
 * Keyed by the `contactType` of a node, so a new type in `ContactNode` needs an icon here too.
 */
const ICONS = { root: <HomeOutlined />, department: <ApartmentOutlined />, user: <UserOutlined /> };

interface ContactsDialogProps {
  /** Whose contacts show; the dialog is closed without. */
  connection?: ExternalConnection;
  onClose(): void;
}

/** The departments and people of a connected application. */
export function ContactsDialog({ connection, onClose }: ContactsDialogProps) {
  const { t } = useTranslation('pages/externalConnections');
  return (
    <BasicModal
      open={connection !== undefined}
      title={t('details.contactsTitle')}
      width={640}
      showFooter={false}
      onCancel={onClose}
    >
      {connection && <Contacts connection={connection} />}
    </BasicModal>
  );
}

function Contacts({ connection }: { connection: ExternalConnection }) {
  const { t } = useTranslation('pages/externalConnections');
  const message = useMessage();
  const [answer, setAnswer] = useState<ContactsAnswer>();
  // Starts as true because the request leaves in an effect, after the first render; otherwise the
  // empty picture would flash up first.
  const [loading, setLoading] = useState(true);
  // Number of the newest load. It is a ref because a running load must read the current value, not
  // the one of its own render.
  const turn = useRef(0);
  const tree = useMemo(() => contactsTree(answer), [answer]);
  const counts = useMemo(() => countContacts(answer), [answer]);

  async function load(refresh: boolean): Promise<void> {
    turn.current += 1;
    const own = turn.current;
    setLoading(true);
    // The failure is reported in the catch below, so the service is told to skip its own message.
    const options = { management: connection.scope === 'org', skipErrorMessage: true };
    try {
      const contacts = await executeExternalConnectionCapability<ContactsAnswer>(
        connection.id,
        'contacts',
        { refresh },
        options,
      );
      // A newer load or the unmount has moved the counter on. Leaving here also skips
      // `setLoading(false)`, so the spinner stays until the newest load ends.
      if (own !== turn.current) return;
      setAnswer(contacts);
      if (refresh) message.success(t('details.contactsRefreshed'));
    } catch (failure) {
      if (own !== turn.current) return;
      // After a failed refresh the old tree goes too, and the empty picture takes its place.
      setAnswer(undefined);
      message.error(await failureText(failure, t('details.contactsFailed')));
    }
    setLoading(false);
  }
  useEffect(() => {
    void load(false);
    return () => {
      // Makes a load that is still running outdated, so it neither sets state nor shows a message
      // after the unmount.
      turn.current += 1;
    };
  }, []);

  if (loading) return <Spin className="yqt-data-spin" />;
  return (
    <>
      <header className="yqt-contacts-head">
        <span>
          {ICONS.root} <strong>{connection.name}</strong> {tree.length > 0 && t('details.contactsSummary', counts)}
        </span>
        <Button size="small" icon={<ReloadOutlined />} onClick={() => void load(true)}>
          {t('details.refreshContacts')}
        </Button>
      </header>
      {tree.length === 0 ? (
        <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('details.noContacts')} />
      ) : (
        <Tree<ContactNode>
          className="yqt-tree"
          aria-label={t('details.contactsTitle')}
          blockNode
          defaultExpandAll
          selectable={false}
          showIcon
          icon={(node: unknown) => ICONS[(node as { data: ContactNode }).data.contactType]}
          height={420}
          itemHeight={32}
          motion={false}
          treeData={tree}
        />
      )}
    </>
  );
}

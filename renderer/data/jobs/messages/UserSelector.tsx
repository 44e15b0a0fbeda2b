/*
 * Shows the receivers of a message as removable tags and opens a dialog in which people are picked
 * from the organisation's tree. The selector holds no receivers itself: it takes them as a value
 * and hands a whole new value to its owner on each change. The picker exists only while it is
 * open, so its ticks begin anew from the current users each time. On confirmation it turns ticked
 * tree keys back into people, and the selector puts the untouched departments beside them.
 */
import { PlusOutlined } from '@ant-design/icons';
import { Button, Spin, Tag } from 'antd';
import { type Key, useContext, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { PushTaskRecord, Receiver } from '../../../contracts/jobs';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { SharedDataContext, SharedDataProvider } from '../../../shell/ui/organisation/SharedDataProvider';
import { walk } from '../../../shell/ui/transfer/choice';
import { DataTransfer } from '../../../shell/ui/transfer/DataTransfer';
import { chosenPeople, type PersonNode, readPeople } from './receivers';

type Receivers = NonNullable<PushTaskRecord['receivers']>;

interface UserSelectorProps {
  id?: string;
  value?: Receivers;
  onChange?(receivers: Receivers): void;
}

/** A message may go to everybody, and a tag for each would halt the page. */
const MOST_SHOWN = 50;
/**
 * One shared object, so that an absent value yields the same arrays on each render and the
 * picker's memo over the users holds.
 */
const NOBODY: Receivers = { users: [], departments: [] };

/** Who gets a message. People are chosen here; departments that a stored message has can only be taken out. */
export function UserSelector({ id, value = NOBODY, onChange }: UserSelectorProps) {
  const { t } = useTranslation(['components/userSelector', 'common']);
  const [isOpen, setOpen] = useState(false);
  const { users = [], departments = [] } = value;
  // Compares objects and not ids, so the entry must come from the very list that is being
  // filtered.
  const without = (list: Receiver[], gone: Receiver) => list.filter((one) => one !== gone);
  return (
    <div className="yqt-receivers" id={id}>
      <div>
        {departments.map((department) => (
          <Tag
            key={`department ${department.id}`}
            closable
            color="blue"
            title={department.name}
            onClose={() => onChange?.({ users, departments: without(departments, department) })}
          >
            {department.name}
          </Tag>
        ))}
        {users.slice(0, MOST_SHOWN).map((user) => (
          <Tag
            key={user.id}
            closable
            title={user.name}
            onClose={() => onChange?.({ users: without(users, user), departments })}
          >
            {user.name}
          </Tag>
        ))}
        {users.length > MOST_SHOWN && <span>{t('more', { count: users.length - MOST_SHOWN })}</span>}
      </div>
      <Button type="link" size="small" icon={<PlusOutlined />} onClick={() => setOpen(true)}>
        {t('addUser')}
      </Button>
      <SharedDataProvider>
        {isOpen && (
          <UserPicker
            users={users}
            onOk={(next) => {
              // The departments go along unchanged, because the owner gets a complete value and
              // would otherwise lose them.
              onChange?.({ users: next, departments });
              setOpen(false);
            }}
            onCancel={() => setOpen(false)}
          />
        )}
      </SharedDataProvider>
    </div>
  );
}

interface UserPickerProps {
  users: Receiver[];
  onOk(users: Receiver[]): void;
  onCancel(): void;
}

/**
 * A new empty array on each render would make the memo of the keys run again for as long as
 * nothing is loaded.
 */
const NO_PEOPLE: PersonNode[] = [];

function UserPicker({ users, onOk, onCancel }: UserPickerProps) {
  const { t } = useTranslation('components/userSelector');
  const { deptTree = [], deptTreeLoading = true } = useContext(SharedDataContext) ?? {};
  // The key is undefined while the departments are still loading, since readPeople needs their
  // finished tree to ask for the members.
  const people = useLoaded(deptTreeLoading ? undefined : 'people', () => readPeople(deptTree));
  const tree = people.value ?? NO_PEOPLE;
  // Undefined means that nobody has touched the ticks yet; an empty array means that all were
  // taken out on purpose.
  const [ticked, setTicked] = useState<Key[]>();
  // Until the first tick the keys follow the tree, so the present users become ticked as soon as
  // it arrives.
  const keys = useMemo(() => ticked ?? keysOf(tree, users), [ticked, tree, users]);

  /** People whom the tree no longer has stay. */
  function confirm(): void {
    // Ids are compared as strings, so 7 and "7" are the same person.
    const known = new Set<string>();
    walk(tree, ({ id, isUser }) => void (isUser && known.add(String(id))));
    // Drops the nodeKeys, which have a meaning in this tree only, and keeps what a receiver
    // consists of.
    const chosen = chosenPeople(tree, keys).map(({ id, name }) => ({ id, name }));
    // With users 1 and 2, a tree that knows 2 and 3, and a tick at 3, the result is 1 and 3: 1 is
    // unknown and stays, 2 was unticked. If the tree could not be loaded, nobody is known and all
    // users stay.
    onOk([...users.filter(({ id }) => !known.has(String(id))), ...chosen]);
  }

  return (
    <BasicModal open title={t('modalTitle')} width={887} modalStyle={{ top: 24 }} onOk={confirm} onCancel={onCancel}>
      <Spin spinning={!people.value && !people.hasFailed}>
        <DataTransfer
          tabs={[{ key: 'first', label: t('tabCompanyStructure'), data: tree }]}
          value={keys}
          onChange={setTicked}
          onRefresh={() => void people.reload()}
          refreshLoading={people.loading}
          config={{
            mode: 'tree',
            enableTabs: true,
            checkStrictly: true,
            showSelectAll: true,
            rightColumns: 1,
            leftTitle: t('leftTitle'),
            rightTitle: t('rightTitle'),
          }}
        />
      </Spin>
    </BasicModal>
  );
}

/** One place for each of the people. */
function keysOf(tree: PersonNode[], users: readonly Receiver[]): Key[] {
  const wanted = new Set(users.map(({ id }) => String(id)));
  const keys: Key[] = [];
  // Set.delete answers true only the first time, so somebody in two departments gets the key of
  // the first place met. The key is tested before it, or a node without one would use up the
  // person.
  walk(tree, ({ id, key, isUser }) => {
    if (isUser && key !== undefined && wanted.delete(String(id))) keys.push(key);
  });
  return keys;
}

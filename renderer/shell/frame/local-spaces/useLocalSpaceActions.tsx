/*
 * Lets the user add, rename and remove local spaces through the host's settings. The checks and
 * questions work on the list given to the hook, but all three actions end in change, which reads
 * the stored list again and applies the edit to that. Failures of the host are told as messages.
 */
import { App, Input } from 'antd';
import { useTranslation } from 'react-i18next';
import type { LocalSpace } from '../../../../bridge/records';
import { desktopBridge } from '../../core/bridge';
import { folderName, getLocalSpaceDisplayName } from '../../core/localSpaces';

const MAX_ALIAS_LENGTH = 100;

/** Adding, naming and removing local spaces, with the questions that go with it. */
export function useLocalSpaceActions(spaces: LocalSpace[]) {
  const { t } = useTranslation('components/layout');
  const { message, modal } = App.useApp();
  // Undefined without a desktop host; change then writes nothing and still returns true.
  const settings = desktopBridge()?.settings;

  const tell = (error: Error) => void message.error(error.message);

  /** Another window may have changed the list while a question stood open. False when the host refuses. */
  async function change(edit: (list: LocalSpace[]) => LocalSpace[]): Promise<boolean> {
    try {
      if (settings) await settings.setLocalSpaces(edit(await settings.getLocalSpaces()));
      return true;
    } catch (error) {
      tell(error as Error);
      return false;
    }
  }

  async function add(): Promise<void> {
    // tell returns nothing, so after a failure path is undefined and the next line ends the call.
    const path = await chooseFolder().catch(tell); // no file dialog here
    if (!path) return;
    const known = spaces.find((space) => space.path === path);
    if (known) {
      message.info(t('kongjianyicunzai', { name: getLocalSpaceDisplayName(known) }));
      return;
    }
    await change((list) => [...list, { id: `local-${Date.now()}`, name: folderName(path), path }]);
  }

  function rename(space: LocalSpace): void {
    const shown = getLocalSpaceDisplayName(space);
    let name = shown;
    modal.confirm({
      title: t('shezhibieming'),
      icon: null,
      autoFocusButton: null, // the name has it
      content: (
        <Input
          autoFocus
          defaultValue={shown}
          maxLength={MAX_ALIAS_LENGTH}
          placeholder={t('biemingkeyiweikong')}
          onChange={(event) => {
            name = event.target.value;
          }}
          onFocus={(event) => event.target.select()}
        />
      ),
      okText: t('baocun'),
      cancelText: t('quxiao'),
      async onOk() {
        // Without this, pressing save on an untouched field would store the displayed name as the
        // alias.
        if (name === shown) return;
        // An alias of blanks is trimmed to an empty one, and a space that is gone from the stored
        // list by now stays gone.
        await change((list) => list.map((one) => (one.id === space.id ? { ...one, name: name.trim() } : one)));
      },
    });
  }

  function remove(space: LocalSpace): void {
    if (spaces.length <= 1) {
      message.warning(t('zhishaobaoliuyige'));
      return;
    }
    modal.confirm({
      title: t('yichubendikongjian'),
      content: t('yichukongjianshuoming', { name: getLocalSpaceDisplayName(space) }),
      okText: t('yichu'),
      okButtonProps: { danger: true },
      cancelText: t('quxiao'),
      async onOk() {
        // The edit goes by id, so removing a space that another window has already removed changes
        // nothing and still counts as done.
        const isRemoved = await change((list) => list.filter(({ id }) => id !== space.id));
        if (isRemoved) message.success(t('kongjianyiyichu'));
      },
    });
  }

  return { add, rename, remove };
}

async function chooseFolder(): Promise<string | undefined> {
  return (await desktopBridge()?.file.showOpenDialog({ properties: ['openDirectory'] }))?.[0];
}

import { LoadingOutlined } from '@ant-design/icons';
import { ChoiceMenu } from '../../../ui/menu/ChoiceMenu';
import { useUserMenu } from '../../../ui/page/useUserMenu';

export function UserMenu() {
  const { name, organisation, isEntering, menu } = useUserMenu();
  return (
    <ChoiceMenu menu={menu} placement="topLeft">
      <button type="button" className="yqt-user" aria-busy={isEntering}>
        <span className="yqt-user-picture" aria-hidden="true">
          {isEntering ? <LoadingOutlined /> : Array.from(name)[0]?.toUpperCase()}
        </span>
        <span className="yqt-user-text">
          <span className="yqt-user-name" title={name}>
            {name}
          </span>
          <span className="yqt-user-org" title={organisation}>
            {organisation}
          </span>
        </span>
      </button>
    </ChoiceMenu>
  );
}

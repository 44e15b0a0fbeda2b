import { useRef, useState } from 'react';

/** For a name that turns into a field for a while. The focus goes back to `home`, unless the user has taken it elsewhere. */
export function useRenaming<Home extends HTMLElement>() {
  const [isRenaming, setRenaming] = useState(false);
  const home = useRef<Home>(null);
  return {
    isRenaming,
    home,
    begin: () => setRenaming(true),
    end() {
      setRenaming(false);
      requestAnimationFrame(() => {
        if (document.activeElement === document.body) home.current?.focus();
      });
    },
  };
}

interface Browser {
  name: string;
  num: string;
}

/** The name of the browser, as pages of the designer tell them apart. */
export function BrowserType(agent = navigator.userAgent): Browser | undefined {
  const has = (text: string) => agent.includes(text);
  const named = (name: string): Browser => ({ name, num: name });
  const isOpera = has('Opera');
  if (has('compatible') && has('MSIE') && !isOpera) return { name: 'IE', num: /MSIE ([\d.]+)/.exec(agent)?.[1] ?? '' };
  if (has('Firefox')) return named('FF');
  if (isOpera) return named('Opera');
  if (has('Safari')) return named(has('Chrome') ? 'Chrome' : 'Safari');
  return has('Windows NT 6.1; Trident/7.0;') ? named('Edge') : undefined;
}

const PHONES = ['ipad', 'iphone os', 'midp', 'rv:1.2.3.4', 'ucweb', 'android', 'windows ce', 'windows mobile'];

/** Whether the page stands on a phone or on a desktop, by what its browser says. */
export function browserRedirect(agent = navigator.userAgent): 'phone' | 'pc' {
  const text = agent.toLowerCase();
  return PHONES.some((phone) => text.includes(phone)) ? 'phone' : 'pc';
}

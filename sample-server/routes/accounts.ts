/*
 * Keeps the people and organisations of one sample server in memory and registers the routes by
 * which somebody logs in, registers, joins or founds an organisation and reads his own record. The
 * routes and the returned control work on the same lists and the same settings object, so a change
 * through one shows in the other at once. Logins by password, SMS code or single sign-on end in
 * logIn, which gives a session token, or an account token to somebody without an organisation. The
 * routes that join by code or create an organisation take that account token and answer with a
 * session.
 */
import { randomUUID } from 'node:crypto';
import { type Account, accounts, type Organisation, organisations } from '../data/company';
import { retailPeople } from '../data/retail';
import { RefusedRequest, readsEnglish, reply, type SampleRequest } from '../http';
import type { SampleServer } from '../server';

/** Whoever gives one of these codes joins that organisation. */
export const INVITE_CODES: Record<string, number> = { YUNLING2026: 1, RETAIL2026: 2 };

/** The sample server sends no messages: this code always holds. */
export const SMS_CODE = '246810';

/**
 * What other areas may do with accounts. The people and organisations handed out are the live
 * objects, so writing to one changes what the next login sees.
 */
export interface AccountsControl {
  /** The user record as this server sends it. */
  userRecord(account: Account, organisationId: number): Record<string, unknown>;
  /** Enterprise identities that single sign-on codes stand for. */
  ssoAccounts: Map<string, string>;
  peopleOf(organisationId: number): Account[];
  /** Undefined when the user name is taken. */
  addPerson(fields: Record<string, unknown>, organisationId: number): Account | undefined;
  /**
   * Ends the membership, the administrator's right and the sessions there. The account stays, and
   * gets an account token at its next login if this was its last organisation.
   */
  leave(account: Account, organisationId: number): void;
  /**
   * Needs the very object that the list holds, as it is looked up by identity and not by id.
   */
  remove(account: Account): void;
  everybody: readonly Account[];
  organisations: Organisation[];
  organisationsOf(account: Account): Organisation[];
  /** Undefined when the name is taken. */
  addOrganisation(fields: Omit<Organisation, 'id'>): Organisation | undefined;
  /**
   * Adds the membership only: no session is opened, and whether the account is active is not
   * asked.
   */
  enter(account: Account, organisationId: number): void;
  setAdministrator(account: Account, organisationId: number, isAdministrator: boolean): void;
  /** Why a password is too weak; undefined for a good one. */
  passwordRefusal(password: unknown): string | undefined;
  /** Refuses a phone number by which somebody else comes in. */
  checkPhone(phone: unknown, own?: Account): void;
  /** The login page's settings as the administrators saved them. */
  loginSettings: Record<string, unknown>;
}

/** By the choice of password strategy. */
const PASSWORDS: Record<number, { test: RegExp; rule: string }> = {
  1: { test: /^.{6,}$/, rule: '密码至少 6 位' },
  2: { test: /^(?=.*\d)(?=.*[a-z]).{8,}$/i, rule: '密码至少 8 位，并包含数字和字母' },
  3: { test: /^(?=.*\d)(?=.*[a-z])(?=.*[^\da-z]).{8,}$/i, rule: '密码至少 8 位，并包含数字、字母和特殊字符' },
};
/** After how many wrong passwords an account is locked, by the choice of lock. */
const ATTEMPTS: Record<number, number | undefined> = { 2: 5, 3: 3 };
const LOCKED_MS = 600_000;

/** Logins, organisations and the account itself. */
export function accountRoutes(server: SampleServer): AccountsControl {
  // Copied so that a change to an account stays within this server. The copy is shallow:
  // organisations and administers are still the imported arrays, which is why the code below
  // assigns new arrays to them and never pushes.
  const people = [...accounts, ...(server.seed === 'demo' ? retailPeople(server.people) : [])].map((account) => ({
    ...account,
  }));
  // Only grows, and register raises it before use: with 12 people at the start, the first new
  // account gets 1013.
  let lastId = 1000 + people.length; // ids of accounts that are gone stay theirs
  // Only the list is copied. The organisations in it are still the imported objects.
  const companies: Organisation[] = [...organisations];
  /** Tokens of accounts that are in no organisation yet; they open nothing but the way into one. */
  const accountTokens = new Map<string, Account>();
  // The expected text by the key that went out with the picture.
  const captchas = new Map<string, string>();
  // Times of wrong passwords by account id. isLocked drops the old ones and makes the entry that
  // the login route adds to.
  const failures = new Map<number, number[]>();
  const control: AccountsControl = {
    userRecord,
    ssoAccounts: new Map([['demo-code', 'wangfang']]),
    peopleOf: (organisationId) => people.filter((account) => account.organisations.includes(organisationId)),
    // Translates the form's mobile and realname into the names that register reads; other fields
    // of the form are dropped. Only the user name is checked here, so a caller who cares about the
    // phone number has to call checkPhone first.
    addPerson(fields, organisationId) {
      if (people.some(({ username }) => username === fields.username)) return undefined;
      const account = register({ ...fields, phone: fields.mobile, name: fields.realname });
      account.organisations = [organisationId];
      return account;
    },
    leave(account, organisationId) {
      account.organisations = account.organisations.filter((id) => id !== organisationId);
      // Without this, somebody who is taken in again later would come back as an administrator.
      control.setAdministrator(account, organisationId, false);
      server.signOut((session) => session.account === account && session.organisationId === organisationId);
    },
    remove(account) {
      people.splice(people.indexOf(account), 1);
      // A session holds the account object itself, so taking it off the list alone would leave its
      // sessions working.
      server.signOut((session) => session.account === account);
    },
    everybody: people,
    organisations: companies,
    // Wrapped because orgsOf is a constant declared further down: naming it directly here would
    // throw while the object is being built. userRecord is a function declaration and can be named
    // at once.
    organisationsOf: (account) => orgsOf(account),
    addOrganisation(fields) {
      if (companies.some(({ name }) => name === fields.name)) return undefined;
      // One above the highest id in use, so 3 after 1 and 2. It needs at least one organisation,
      // as Math.max of nothing is -Infinity.
      const company = { ...fields, id: 1 + Math.max(...companies.map(({ id }) => id)) };
      companies.push(company);
      const { dataAssets, reports } = server.areas;
      for (const records of [dataAssets, reports]) records.addFirstFolders(company.id);
      return company;
    },
    enter(account, organisationId) {
      // The set makes entering twice harmless.
      account.organisations = [...new Set([...account.organisations, organisationId])];
    },
    setAdministrator(account, organisationId, isAdministrator) {
      // Taken out first in either case, so that granting the right twice leaves one entry.
      const others = account.administers.filter((id) => id !== organisationId);
      account.administers = isAdministrator ? [...others, organisationId] : others;
    },
    passwordRefusal(password) {
      // An unknown choice falls back to the first rule. Under choice 2, "abcd1234" passes and
      // "abcdefgh" is refused for want of a digit; capitals count as letters.
      const { test, rule } = PASSWORDS[Number(control.loginSettings.passwordPolicy)] ?? PASSWORDS[1]!;
      return test.test(String(password ?? '')) ? undefined : rule;
    },
    // Throws instead of returning a reason. An empty number passes, and so does the one that the
    // account already has, so saving a form unchanged is not refused.
    checkPhone(phone, own) {
      const isTaken = people.some((one) => one !== own && one.phone === phone);
      if (phone && phone !== own?.phone && isTaken) throw new RefusedRequest(400, '该手机号已注册');
    },
    loginSettings: {
      ...{ loginTitle: '云岭数据平台', loginMode: 'lite', showLogo: true },
      ...{ passwordPolicy: 1, accountLockPolicy: 1, imageLoginVerification: 1 },
    },
  };

  // Follows the order of the organisations, not that of joining; logIn opens the first of these.
  const orgsOf = (account: Account) => companies.filter(({ id }) => account.organisations.includes(id));
  const refuse = (detail: string, code?: number) => reply(400, { detail, code });

  // Built field by field, which keeps the password out; spreading the account would send it. logIn
  // passes 0 for somebody without an organisation.
  function userRecord(account: Account, organisationId: number) {
    const own = server.areas.organisation.memberOf(account).departments;
    // One department goes out even if somebody has several: the first in the order of the
    // organisation area.
    const department = server.areas.organisation.departments.find(({ id }) => own.includes(id));
    return {
      id: account.id,
      username: account.username,
      name: account.name,
      realname: account.name,
      phone: account.phone,
      mobile: account.phone,
      email: account.email,
      position: account.position,
      role: account.administers.includes(organisationId) ? 'admin' : account.role,
      type: account.administers.includes(organisationId) ? 0 : 1,
      yqt_type: account.role === 'viewer' ? 0 : 2,
      org: companies.find(({ id }) => id === organisationId),
      dept_id: department?.id,
      departments: department ? [{ id: department.id, name: department.name }] : [],
    };
  }

  /** However somebody comes in. */
  function checkActive(account: Account): void {
    if (!server.areas.organisation.memberOf(account).is_active) throw new RefusedRequest(400, '该账号已停用');
  }

  // The caller must have proved who it is. The client tells the two outcomes apart by the field:
  // token opens a session, account_token leads only to joining or creating an organisation.
  function logIn(account: Account) {
    checkActive(account);
    const orgs = orgsOf(account);
    if (!orgs.length) {
      const accountToken = randomUUID().replaceAll('-', '');
      accountTokens.set(accountToken, account);
      return { account_token: accountToken, orgs, user: userRecord(account, 0) };
    }
    // The list has an entry here, so the 0 merely satisfies the type.
    const first = orgs[0]?.id ?? 0;
    return { token: server.login(account, first), orgs, user: userRecord(account, first) };
  }

  // Opens the session without looking at membership: choose_org picks from the account's own
  // organisations, and join adds the membership first.
  function enter(account: Account, organisationId: number) {
    return { token: server.login(account, organisationId), user: userRecord(account, organisationId) };
  }

  function join(account: Account, organisationId: number) {
    // Comes first so that a deactivated account gains no membership.
    checkActive(account);
    control.enter(account, organisationId);
    return enter(account, organisationId);
  }

  /** Wrong passwords of the last ten minutes, until a right one comes. */
  function isLocked({ id }: Account): boolean {
    // Choice 1, the default, has no entry, so nothing is locked; choice 2 locks at 5 and choice 3
    // at 3.
    const most = ATTEMPTS[Number(control.loginSettings.accountLockPolicy)];
    // Each failure ages by itself: with a limit of 5, the lock ends once the oldest of the five is
    // over ten minutes old.
    const recent = (failures.get(id) ?? []).filter((time) => time > Date.now() - LOCKED_MS);
    failures.set(id, recent);
    return most !== undefined && recent.length >= most;
  }

  // Accounts without a phone hold an empty string, so an empty number must match nobody.
  const byPhone = (phone: unknown) => people.find((account) => phone && account.phone === phone);

  // Checks nothing for duplicates; that is up to the callers. With a phone number alone, the
  // number also becomes user name and name.
  function register({ username, phone, password, name }: SampleRequest['body']): Account {
    lastId += 1;
    const account: Account = {
      id: lastId,
      username: String(username || phone),
      password: String(password),
      name: String(name || username || phone),
      phone: String(phone ?? ''),
      email: '',
      organisations: [],
      department: null,
      position: '',
      role: 'staff',
      administers: [],
    };
    people.push(account);
    return account;
  }

  const open = { open: true };
  const kr = '/api/kr/account';

  server.post(
    `${kr}/login/`,
    (request) => {
      const { body } = request;
      if (Number(control.loginSettings.imageLoginVerification) > 1) {
        const expected = captchas.get(String(body.captcha_key));
        // Removed before the comparison, so a picture is good for one try, right or wrong.
        captchas.delete(String(body.captcha_key));
        if (!expected || expected !== String(body.captcha).toUpperCase()) return refuse('图形验证码错误');
      }
      const account = people.find(({ username, phone }) => [username, phone].includes(String(body.username)));
      // Asked before the password is compared: while the lock lasts, even the right one is refused
      // and no further failure is counted.
      if (account && isLocked(account)) return refuse('密码错误次数过多，账号已锁定 10 分钟');
      if (account) checkActive(account);
      if (account && account.password === body.password) {
        failures.delete(account.id);
        return logIn(account);
      }
      if (account) failures.get(account.id)?.push(Date.now());
      // The same words for an unknown name and for a wrong password.
      return refuse(readsEnglish(request) ? 'The user name or the password is wrong' : '用户名或密码错误');
    },
    open,
  );
  server.post(
    `${kr}/sms_login/`,
    ({ body }) => {
      const account = byPhone(body.phone);
      if (!account) return refuse('该手机号尚未注册');
      return body.code === SMS_CODE ? logIn(account) : refuse('短信验证码错误');
    },
    open,
  );
  server.post(
    `${kr}/register/`,
    ({ body }) => {
      if (body.code !== SMS_CODE) return refuse('短信验证码错误');
      return byPhone(body.phone) ? refuse('该手机号已注册') : logIn(register(body));
    },
    open,
  );
  server.post(
    `${kr}/forget_pwd/`,
    ({ body }) => {
      const account = byPhone(body.phone);
      if (!account) return refuse('该手机号尚未注册');
      if (body.code !== SMS_CODE) return refuse('短信验证码错误');
      account.password = String(body.password);
      return logIn(account);
    },
    open,
  );
  server.post(
    `${kr}/sms_code/`,
    ({ body }) => (/^1\d{10}$/.test(String(body.phone)) ? { status: 'sent' } : refuse('手机号格式不正确')),
    open,
  );
  server.post(
    `${kr}/sso_login/`,
    ({ body }) => {
      // An unknown code gives undefined, which equals no user name.
      const account = people.find(({ username }) => username === control.ssoAccounts.get(String(body.code)));
      return account ? logIn(account) : refuse('企业身份验证失败');
    },
    open,
  );
  server.get(
    '/api/kr/capcha/generate/',
    () => {
      const key = randomUUID();
      // Drops the dashes and the digits 0 and 1 and takes the first four characters left: a key
      // that begins "10a7f03c" gives "A7F3".
      const text = key
        .replace(/[^2-9a-f]/g, '')
        .slice(0, 4)
        .toUpperCase();
      captchas.set(key, text);
      return { key, image: captchaPicture(text) };
    },
    open,
  );

  server.get(`${kr}/orgs/`, ({ account }) => orgsOf(account));
  server.post(`${kr}/choose_org/`, ({ account, body }) => {
    // Compared as text, so an id sent as a number or as a string is found.
    const org = orgsOf(account).find(({ id }) => String(id) === String(body.id));
    return org ? enter(account, org.id) : reply(403, { detail: '您不属于该组织' });
  });
  server.get(`${kr}/me/`, ({ account, organisationId }) => userRecord(account, organisationId));
  server.get(`${kr}/self/`, ({ account, organisationId }) => userRecord(account, organisationId));

  server.post(
    `${kr}/join_org/`,
    ({ body }) => {
      const organisationId = INVITE_CODES[String(body.invite_code)];
      if (!organisationId) return refuse('邀请码无效');
      if (body.code !== SMS_CODE) return refuse('短信验证码错误');
      // Both codes are checked by now, so a refused attempt leaves no new account. A known number
      // joins with its existing account.
      const account = byPhone(body.phone) ?? register(body);
      // join has to run before orgsOf, or the list would lack the new organisation.
      return { ...join(account, organisationId), orgs: orgsOf(account) };
    },
    open,
  );
  server.post(
    `${kr}/join_org_by_code/`,
    ({ body, account: current }) => {
      const organisationId = INVITE_CODES[String(body.invite_code)];
      // Somebody without an organisation comes with an account token; somebody already logged in
      // is known by his session.
      const account = accountTokens.get(String(body.accountToken)) ?? current;
      if (!account) return reply(401, { detail: '登录已失效，请重新登录' });
      return organisationId ? join(account, organisationId) : refuse('邀请码无效');
    },
    open,
  );
  server.post(
    `${kr}/create_org/`,
    ({ body, account: current }) => {
      const account = accountTokens.get(String(body.accountToken)) ?? current;
      if (!account) return reply(401, { detail: '登录已失效，请重新登录' });
      const name = String(body.name).trim();
      const company = control.addOrganisation({ name, code: `ORG${companies.length + 1}`, bi_user_limit: 10 });
      if (!company) return refuse('该组织已存在', 1002);
      return { ...join(account, company.id), org: company };
    },
    open,
  );

  server.get('/api/yqt/login_settings/', () => control.loginSettings, open);
  server.route('PUT', '/api/yqt/login_settings/', ({ account, organisationId, body }) => {
    const { operationCodes } = server.areas.permissions.summary(account, organisationId);
    if (!operationCodes.includes('f_appearance_edit')) return reply(403, { detail: '没有修改登录外观的权限' });
    // Written into the existing object, which the password, lock and picture checks read at each
    // call, so a change counts from the next request.
    return Object.assign(control.loginSettings, body);
  });
  return control;
}

function captchaPicture(text: string): string {
  const letters = [...text].map((letter, index) => {
    const x = 16 + index * 24;
    // Turns a letter by -20 to 20 degrees in steps of 10: "A" has code 65, remainder 0, so -20;
    // "B" gets -10.
    const turn = (letter.charCodeAt(0) % 5) * 10 - 20;
    return `<text x="${x}" y="28" transform="rotate(${turn} ${x} 22)" fill="#3b5bdb">${letter}</text>`;
  });
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="112" height="40" font-family="monospace" font-size="26" font-weight="bold"><rect width="112" height="40" fill="#eef2ff"/><path d="M0 12q28 20 56 4t56 8" fill="none" stroke="#91a7ff"/>${letters.join('')}</svg>`;
  return `data:image/svg+xml;base64,${Buffer.from(picture).toString('base64')}`;
}

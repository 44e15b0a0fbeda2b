/*
 * Checks, table by table, how addresses are sorted into client routes, server resources and
 * everything else. The first two tables feed whole addresses to the resolvers, and the third
 * builds a path with `serverPath` and takes it apart again. The last one covers the text of window
 * features. Rows share only the constants below, so they can run in any order, and `undefined` as
 * expected value means that the address is refused.
 */
import { describe, expect, test } from 'vitest';
import { resolveInternalRoute, resolvePackagedServerResourceUrl, serverPath, splitServerPath } from './addresses';
import { readWindowFeatures } from './windowFeatures';

const PAGE = 'http://app.localhost/index.html#/reports';
/**
 * Drive paths such as "/C:/config/6" count as routes only while the current page is itself a
 * "file:" address ending in "/index.html".
 */
const FILE_PAGE = 'file:///C:/Program%20Files/movara/renderer/index.html#/reports';
/**
 * The port is part of the origin, so the same host without 8443 is refused. The path "/base" is
 * cut off before matching: "/base/#/pcAppShow?id=3" becomes "/", and the route then comes from the
 * fragment.
 */
const SERVER = 'https://bi.example.com:8443/base';

describe('resolveInternalRoute', () => {
  test.each([
    // address, current page, route
    ['http://app.localhost/table-designer?id=1#top', PAGE, '/table-designer?id=1#top'],
    ['http://app.localhost/index.html#/bi/view?id=2', PAGE, '/bi/view?id=2'],
    ['http://app.localhost/#/bi/view?id=2', PAGE, '/bi/view?id=2'],
    ['http://app.localhost', PAGE, '/'],
    ['http://app.localhost/media/a.png?x=1', PAGE, undefined],
    ['http://app.localhost/server/s1/api/yqt/attach/1', PAGE, undefined],
    ['https://bi.example.com:8443/pcAppShow?id=3', PAGE, '/pcAppShow?id=3'],
    ['https://bi.example.com:8443/#/pcAppShow?id=3', PAGE, '/pcAppShow?id=3'],
    ['https://bi.example.com:8443/base/#/pcAppShow?id=3', PAGE, '/pcAppShow?id=3'],
    ['https://bi.example.com:8443/base/media/a.png', PAGE, undefined],
    ['https://bi.example.com:8443/media/a.png', PAGE, undefined],
    ['https://bi.example.com:8443/api/agents/artifacts/7/download/', PAGE, undefined],
    ['https://bi.example.com/pcAppShow', PAGE, undefined],
    ['https://other.example.com/table-designer', PAGE, undefined],
    ['mailto:someone@example.com', PAGE, undefined],
    ['javascript:alert(1)', PAGE, undefined],
    ['table-designer', PAGE, undefined],
    ['file:///C:/Program%20Files/movara/renderer/INDEX.html#/schema/4?tab=2', FILE_PAGE, '/schema/4?tab=2'],
    ['file:///C:/Program%20Files/movara/renderer/index.html', FILE_PAGE, '/'],
    ['file:///C:/Program%20Files/movara/renderer/help/start?x=1#y', FILE_PAGE, '/help/start?x=1#y'],
    ['file:///C:/table-designer?id=5', FILE_PAGE, '/table-designer?id=5'],
    ['file:///C:/config/6', FILE_PAGE, '/config/6'],
    ['file:///C:/config/', FILE_PAGE, undefined],
    ['file:///C:/Windows/System32/calc.exe', FILE_PAGE, undefined],
    ['file:///C:/Windows/System32/calc.exe', PAGE, undefined],
    ['file:///C:/media/a.png', FILE_PAGE, undefined],
    ['file:///media/a.png', FILE_PAGE, undefined],
    ['file:///table-designer?id=7', FILE_PAGE, '/table-designer?id=7'],
  ])('%s', (address, current, route) => {
    // The empty entry stands for a server without an address: it doesn't parse, so it must neither
    // throw nor match an origin.
    expect(resolveInternalRoute(address, current, undefined, [SERVER, ''])).toBe(route);
  });
});

// Slashes at the end of the server address are dropped before joining, the query is kept and the
// fragment is lost.
test.each([
  ['file:///media/a.png?x=1#y', `${SERVER}//`, `${SERVER}/media/a.png?x=1`],
  ['file:///C:/media/a.png', SERVER, `${SERVER}/media/a.png`],
  ['http://app.localhost/media/a.png', SERVER, `${SERVER}/media/a.png`],
  [
    'http://app.localhost/api/agents/artifacts/7/download/?v=2',
    SERVER,
    `${SERVER}/api/agents/artifacts/7/download/?v=2`,
  ],
  ['http://app.localhost/media/a.png', undefined, undefined],
  ['file:///C:/movara/renderer/static/media/a.png', SERVER, undefined],
  ['https://other.example.com/media/a.png', SERVER, undefined],
  ['/media/a.png', SERVER, undefined],
])('the file %s of the server %s lies at %s', (request, server, address) => {
  expect(resolvePackagedServerResourceUrl(request, server)).toBe(address);
});

// The id "a/b" travels as "a%2Fb", so its slash doesn't end the id early. "%E0%A4%A" is a broken
// escape on which decoding throws, which must give undefined.
test.each([
  [`${serverPath('a/b')}/api/x?y`, { serverId: 'a/b', rest: '/api/x?y' }],
  ['/server/a', { serverId: 'a', rest: '/' }],
  ['/server/', undefined],
  ['/server/%E0%A4%A/x', undefined],
  ['/servers/a', undefined],
])('the server part of %s', (path, parts) => expect(splitServerPath(path)).toEqual(parts));

// Names match in any case, 700.5 is cut to 700, and a size that is no number or negative is left
// out and asks for no popup.
test.each([
  ['', { popup: false }],
  ['noopener,noreferrer', { popup: false }],
  ['popup', { popup: true }],
  ['popup=no, width=300', { popup: false, width: 300 }],
  ['Width=600,height=700.5,left=1', { popup: true, width: 600, height: 700 }],
  ['width=abc,height=-3', { popup: false }],
])('window features "%s"', (text, features) => expect(readWindowFeatures(text)).toEqual(features));

/*
 * Runs a local HTTPS server on a self-signed certificate and fetches from it twice: refused at
 * first, answered once that certificate counts as one of the system's.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { httpFetch } from './http';
import { trustSystemCertificates } from './systemCertificates';

const folder = mkdtempSync(join(tmpdir(), 'certificates-'));
afterAll(() => rmSync(folder, { recursive: true }));

test('a server with a certificate of the company is trusted as far as the system trusts it', async () => {
  const [key, certificate] = [join(folder, 'key.pem'), join(folder, 'certificate.pem')];
  // The address names an IP, which Node checks against subjectAltName, not the CN; -nodes leaves
  // the key without a passphrase.
  const request = ['-newkey', 'rsa:2048', '-nodes', '-subj', '/CN=Company', '-addext', 'subjectAltName=IP:127.0.0.1'];
  execFileSync('openssl', ['req', '-x509', ...request, '-keyout', key, '-out', certificate], { stdio: 'ignore' });
  const server = createServer({ key: readFileSync(key), cert: readFileSync(certificate) }, (_request, response) =>
    response.end('hello'),
  );
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const address = `https://127.0.0.1:${(server.address() as AddressInfo).port}`;

  // Must come first, as the patch to `tls` stays for the whole process.
  await expect(httpFetch(address)).rejects.toThrow(/self-signed/);
  // Set before the next connection, which reads the list once and keeps it.
  vi.stubEnv('SSL_CERT_FILE', certificate);
  trustSystemCertificates();
  expect(await (await httpFetch(address)).text()).toBe('hello');
  server.close().closeAllConnections();
});

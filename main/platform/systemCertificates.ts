import { readFileSync } from 'node:fs';
import tls from 'node:tls';

/** Where Linux systems keep the certificates that they trust. */
const BUNDLES = [
  '/etc/ssl/certs/ca-certificates.crt',
  '/etc/pki/tls/certs/ca-bundle.crt',
  '/etc/ssl/ca-bundle.pem',
  '/etc/ssl/cert.pem',
];

/** The parts that its types leave out. */
interface Context {
  context: { addCACert(certificate: string): void };
}

/**
 * Makes this process trust the authorities that the system trusts. Node by itself knows only the public ones, and the
 * certificate of a server inside a company often comes from the company's own.
 */
export function trustSystemCertificates(): void {
  const { createSecureContext } = tls;
  let own: string[] | undefined;
  tls.createSecureContext = (options) => {
    const secure = createSecureContext(options);
    own ??= findOwnCertificates();
    if (!options?.ca) for (const certificate of own) (secure as unknown as Context).context.addCACert(certificate);
    return secure;
  };
}

/** The system's certificates that Node doesn't know. */
function findOwnCertificates(): string[] {
  const withoutBreaks = (certificate: string) => certificate.replace(/\s/g, '');
  const known = new Set(tls.rootCertificates.map(withoutBreaks));
  return readSystemCertificates().filter((certificate) => !known.has(withoutBreaks(certificate)));
}

function readSystemCertificates(): string[] {
  // Newer versions of Node can ask every system.
  const { getCACertificates } = tls as { getCACertificates?(kind: 'system'): string[] };
  if (getCACertificates) return getCACertificates('system');
  for (const file of [process.env.SSL_CERT_FILE ?? '', ...BUNDLES]) {
    try {
      return readFileSync(file, 'latin1').match(/-----BEGIN CERTIFICATE-----[^-]+-----END CERTIFICATE-----/g) ?? [];
    } catch {
      // not on this system
    }
  }
  return [];
}

/** Asks Windows who signed an installer and how old it is, and starts it. */
import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { promisify } from 'node:util';

export interface Signature {
  /** "Valid" when the file is unchanged since it was signed and Windows trusts the certificate. */
  status: string;
  /** The name in the certificate; empty when the file is not signed. */
  publisher: string;
  /** The version that the signed file itself names; empty when it names none. */
  version: string;
}

/** The file's path travels in the environment, so that no name can become part of the script. */
const SCRIPT = `
$ErrorActionPreference = 'Stop'
[Console]::OutputEncoding = [Text.Encoding]::UTF8
$signature = Get-AuthenticodeSignature -LiteralPath $env:KAVORON_INSTALLER
$certificate = $signature.SignerCertificate
$publisher = if ($certificate) { $certificate.GetNameInfo('SimpleName', $false) } else { '' }
$version = [Diagnostics.FileVersionInfo]::GetVersionInfo($env:KAVORON_INSTALLER).ProductVersion
ConvertTo-Json -Compress @{ status = [string]$signature.Status; publisher = $publisher; version = [string]$version }`;

const ANSWER_WITHIN_MS = 60_000;

export async function readSignature(file: string): Promise<Signature> {
  const system = process.env['SystemRoot'] ?? 'C:\\Windows';
  // Named in full, so that no other program of that name on the search path answers in its place.
  const powerShell = join(system, 'System32/WindowsPowerShell/v1.0/powershell.exe');
  const { stdout } = await promisify(execFile)(
    powerShell,
    ['-NoProfile', '-NonInteractive', '-Command', SCRIPT],
    {
      timeout: ANSWER_WITHIN_MS,
      windowsHide: true,
      // A module path inherited from a newer PowerShell keeps this one from finding the command.
      env: { ...process.env, KAVORON_INSTALLER: file, PSModulePath: undefined },
    },
  );
  const { status, publisher, version } = JSON.parse(stdout) as Partial<Record<keyof Signature, unknown>>;
  return { status: String(status), publisher: String(publisher), version: String(version ?? '').trim() };
}

/** Starts the installer so that it outlives the program: silently, and with the program's start at its end. */
export async function startInstaller(file: string): Promise<void> {
  const installer = spawn(file, ['/S', '--updated', '--force-run'], { detached: true, stdio: 'ignore' });
  await once(installer, 'spawn');
  installer.unref();
}

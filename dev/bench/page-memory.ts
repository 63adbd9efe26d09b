import { execFileSync } from 'node:child_process';

/** The kilobytes of a program's pages, with their workers. */
export function pageMemory(program: number): number {
  const lines = execFileSync('ps', ['-eo', 'pid=,ppid=,rss=,args='], { encoding: 'utf8' }).trim().split('\n');
  const processes = lines.map((line) => {
    const [pid, parent, size, ...words] = line.trim().split(/\s+/);
    return { pid: Number(pid), parent: Number(parent), size: Number(size), command: words.join(' ') };
  });
  const family = new Set([program]);
  for (let known = 0; known < family.size; ) {
    known = family.size;
    for (const { pid, parent } of processes) if (family.has(parent)) family.add(pid);
  }
  return processes
    .filter(({ pid, command }) => family.has(pid) && command.includes('--type=renderer'))
    .reduce((sum, { size }) => sum + size, 0);
}

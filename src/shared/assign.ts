/** As `Object.assign`, which takes anything: here the compiler refuses fields that the record doesn't have. */
export function assign<Target extends object>(target: Target, changes: NoInfer<Partial<Target>>): Target {
  return Object.assign(target, changes);
}

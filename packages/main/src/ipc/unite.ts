type United<Services extends readonly object[]> = Services extends readonly [
  infer First extends object,
  ...infer Rest extends readonly object[],
]
  ? First & Omit<United<Rest>, keyof First>
  : unknown;

/** Has the methods of all services, each called on its own; of methods with the same name the first service's. */
export function unite<const Services extends readonly object[]>(...services: Services): United<Services>;
export function unite(...services: object[]): object {
  return new Proxy(
    {},
    {
      get(_target, name) {
        const service = services.find(candidate => name in candidate);
        const method: unknown = service && Reflect.get(service, name);
        return typeof method === 'function' ? method.bind(service) : method;
      },
    },
  );
}

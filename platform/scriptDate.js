// Runs in the sandbox before any other script. The engine's own `Date` takes the offset of another moment for local
// time, so the client's does what depends on it.
({ create, ...methods }) => {
  /** Since then all clocks are whole minutes from UTC, and the engine reads them right by itself. */
  const WHOLE_MINUTES = Date.UTC(1973);

  const put = (place, name, value) => Object.defineProperty(place, name, { value, writable: true, configurable: true });

  /** As texts, what is no number gets to the client unchanged. */
  const texts = (numbers) => numbers.map((number) => String(Number(number)));

  for (const [name, ask] of Object.entries(methods)) {
    const own = Date.prototype[name];
    const get = function () {
      return this < WHOLE_MINUTES ? ask(this) : own.call(this);
    };
    const set = function (...numbers) {
      return this.setTime(ask(this, ...texts(numbers)));
    };
    put(Date.prototype, name, name.startsWith('get') ? get : set);
  }

  /** Local time and texts become moments. The engine takes all else as it is. */
  const toMoment = (values) => {
    if (values.length > 1) return [create(...texts(values))];
    return typeof values[0]?.valueOf() === 'string' ? [create(String(values[0]))] : values;
  };

  globalThis.Date = new Proxy(Date, {
    construct: (Own, values, Derived) => Reflect.construct(Own, toMoment(values), Derived),
  });
  put(Date, 'parse', (text) => create(String(text)).getTime());
  put(Date.prototype, 'constructor', Date);
};

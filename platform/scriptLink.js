// Runs in the sandbox before any other script, and lets that and the client call each other with one text a call.
(ask, names, connect) => {
  const { parse, stringify } = JSON;

  const pack = (value) => (value instanceof Date ? { $date: value.getTime() } : value);
  const unpack = (value) => (value?.$date === undefined ? value : new Date(value.$date ?? Number.NaN));

  const operation =
    (name) =>
    (...values) => {
      const answer = ask(stringify([name, ...values.map(pack)]));
      return answer === undefined ? undefined : unpack(parse(answer));
    };

  const own = connect(Object.fromEntries(parse(names).map((name) => [name, operation(name)])));

  return (question) => {
    const [name, ...values] = parse(question);
    return stringify(pack(own[name](...values.map(unpack))));
  };
};

// Runs in the sandbox and gives every text, number, boolean and date the operations that rule scripts call on them.
(host) => {
  const DAY = 86_400_000;

  const add = (kind, operations) => {
    for (const [name, value] of Object.entries(operations)) {
      // Properties defined this way aren't enumerable, so a for-in loop over a date doesn't meet
      // them.
      Object.defineProperty(kind.prototype, name, { value, writable: true, configurable: true });
    }
  };

  /** Begins with a number that has a point, and ends in one that has the device's symbol in its place. */
  const isDecimal = (text) => {
    // With a comma as symbol, 1,5 passes, while 1.5 and 1, don't: digits must end the text.
    const whole = new RegExp(`^([+-]?\\d*\\${host.decimalSymbol()})?\\d+$`);
    return /^\s*[+-]?\.?\d/.test(text) && whole.test(text);
  };

  /** What letters of a format stand for, in the order in which they are replaced. */
  const FORMAT = [
    ['\\', '\\\\'],
    ['([)', '\\['],
    ['(])', '\\]'],
    ['?', '[\\s\\S]'],
    ['#', '[0-9]'],
    ['*', '[\\s\\S]*'],
    ['.', '\\.'],
    ['+', '\\+'],
    ['{', '\\{'],
    ['}', '\\}'],
    ['$', '\\$'],
    ['^', '\\^'],
    ['[!', '[^'],
    ['(', '\\('],
    [')', '\\)'],
  ];

  add(String, {
    moTrim() {
      return this.trim();
    },
    moLength() {
      return this.length;
    },
    moUpperCase() {
      return host.toUpperCase(this);
    },
    moLowerCase() {
      return host.toLowerCase(this);
    },
    moIsInteger() {
      // Number reads a blank text as 0 and 5.0 as 5, so the leading digit and the point are tested
      // separately.
      return /^\s*[+-]?\d/.test(this) && Number.isInteger(Number(this)) && !this.includes('.');
    },
    moIsDecimal() {
      return isDecimal(this);
    },
    moToInteger() {
      return this.moIsInteger() ? Number.parseInt(this, 10) : null;
    },
    moToDecimal() {
      // parseFloat knows only the point: it would read 1,5 as 1.
      return isDecimal(this) ? Number.parseFloat(this.replace(host.decimalSymbol(), '.')) : null;
    },
    moMatchFormat(format) {
      try {
        // Each replacement works on the result of those before, so backslashes come first and ^ is
        // escaped before [! brings in a new one. The format ##.# becomes [0-9][0-9]\.[0-9] and
        // matches 12.5.
        const pattern = FORMAT.reduce((text, [from, to]) => text.replaceAll(from, () => to), format);
        return new RegExp(`^${pattern}$`).test(this);
      } catch {
        // A format that makes no valid expression, such as an unclosed [A, matches nothing.
        return false;
      }
    },
  });

  add(Number, {
    moToString() {
      return Number.isFinite(this) ? host.numberText(this) : String(this);
    },
    moLength() {
      return this.moToString().length;
    },
    moToInteger() {
      // Rounds down, not towards zero: -2.5 gives -3.
      return Math.floor(this);
    },
    moToDecimal() {
      return this;
    },
    moRound(decimals) {
      // Halves go up, also below zero: to one decimal, 1.25 gives 1.3 and -1.25 gives -1.2.
      return Math.floor(this * 10 ** decimals + 0.5) / 10 ** decimals;
    },
    moRoundUp(decimals) {
      return Math.ceil(this * 10 ** decimals) / 10 ** decimals;
    },
    moRoundDown(decimals) {
      return Math.floor(this * 10 ** decimals) / 10 ** decimals;
    },
  });

  add(Boolean, {
    moToString() {
      // Needs strict mode, where this is the bare boolean: a boxed false would count as true.
      return this ? 'True' : 'False';
    },
  });

  const addDays = (date, days) => {
    const result = new Date(date);
    // Moves the calendar day of a copy, so the clock time stays when a day has 23 or 25 hours, and
    // January 31 plus 1 is February 1.
    result.setDate(result.getDate() + days);
    return result;
  };
  const addSeconds = (date, seconds) => new Date(date.getTime() + seconds * 1000);
  const secondsBetween = (from, to) => (to - from) / 1000;
  // Takes the local calendar day as if in UTC, where days have equal length. From 23:00 to 01:00
  // the next morning is thus one day.
  const dayNumber = (date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / DAY;
  const daysBetween = (from, to) => dayNumber(to) - dayNumber(from);

  /** Times of day are compared on one and the same day. The value itself goes there, and rules may rely on that. */
  const asTime = (date) => {
    // Without a common day the dates would count too. From 23:00 to 01:00 is -79200 seconds, as
    // midnight isn't crossed.
    date.setFullYear(2000, 0, 1);
    return date;
  };

  const textOf = (kind) =>
    function () {
      return host.dateText(this, kind);
    };
  // Returns a plain function, not an arrow, because this must be the date it is called on. A sign
  // of -1 turns adding 5 into subtracting 5.
  const laterBy = (move, sign) =>
    function (amount) {
      return move(this, sign * amount);
    };
  const until = (difference) =>
    function (other) {
      return difference(this, other);
    };

  add(Date, {
    moDateToString: textOf('date'),
    moToDateTime(time) {
      // Milliseconds are left out and become 0.
      const clock = [time.getHours(), time.getMinutes(), time.getSeconds()];
      return new Date(this.getFullYear(), this.getMonth(), this.getDate(), ...clock);
    },
    moDateAddDays: laterBy(addDays, 1),
    moDateSubtractDays: laterBy(addDays, -1),
    moDateDaysBetween: until(daysBetween),
    moTimeToString: textOf('time'),
    moTimeAddSeconds: laterBy((time, seconds) => addSeconds(asTime(time), seconds), 1),
    moTimeSubtractSeconds: laterBy((time, seconds) => addSeconds(asTime(time), seconds), -1),
    moTimeSecondsBetween: until((from, to) => secondsBetween(asTime(from), asTime(to))),
    moDTToString: textOf('datetime'),
    moDTAddDays: laterBy(addDays, 1),
    moDTAddSeconds: laterBy(addSeconds, 1),
    moDTSubtractDays: laterBy(addDays, -1),
    moDTSubtractSeconds: laterBy(addSeconds, -1),
    moDTDaysBetween: until(daysBetween),
    moDTSecondsBetween: until(secondsBetween),
  });

  return {};
};

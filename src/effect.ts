/**
 * The modules of the Effect library that the app uses. Import them only from here. `from 'effect'` breaks the phone
 * bundles: their bundler, Metro, would include the whole library, but cannot build all of it.
 */

import * as Cause from 'effect/Cause';
import * as Clock from 'effect/Clock';
import * as Deferred from 'effect/Deferred';
import * as Effect from 'effect/Effect';
import * as Equal from 'effect/Equal';
import * as Exit from 'effect/Exit';
import * as Base64Url from 'effect/encoding/Base64Url';
import * as Fiber from 'effect/Fiber';
import * as HashMap from 'effect/HashMap';
import * as HashSet from 'effect/HashSet';
import * as Option from 'effect/Option';
import * as Redacted from 'effect/Redacted';
import * as Result from 'effect/Result';
import * as Scope from 'effect/Scope';
import * as Semaphore from 'effect/Semaphore';

export {
  Base64Url,
  Cause,
  Clock,
  Deferred,
  Effect,
  Equal,
  Exit,
  Fiber,
  HashMap,
  HashSet,
  Option,
  Redacted,
  Result,
  Scope,
  Semaphore,
};

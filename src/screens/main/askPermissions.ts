import { Effect } from '../../effect';
import * as AndroidPermissions from '../../platform/AndroidPermissions';
import { androidApiLevel, isAndroid } from '../../platform/Platform';
import { Labels } from '../../ui/labels/Labels';

const answerCallsApiLevel = 26; // API level of Android 8, the first with ANSWER_PHONE_CALLS

/** Requests all permissions that calls need on Android. The app also works if the user denies them. */
export const askPermissions = Effect.gen(function* () {
  if (!isAndroid) return;
  const { microphoneTitle, microphoneMessage, phoneStateTitle, phoneStateMessage } = Labels.permissions;
  const phone = { title: phoneStateTitle, message: phoneStateMessage };
  yield* AndroidPermissions.request('android.permission.RECORD_AUDIO', {
    title: microphoneTitle,
    message: microphoneMessage,
  });
  yield* AndroidPermissions.request('android.permission.READ_PHONE_STATE', phone);
  yield* AndroidPermissions.request('android.permission.CALL_PHONE', phone);
  if (androidApiLevel >= answerCallsApiLevel)
    yield* AndroidPermissions.request('android.permission.ANSWER_PHONE_CALLS', phone);
});

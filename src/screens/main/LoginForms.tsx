import { type ComponentProps, useRef } from 'react';
import { StyleSheet, Text, type TextInputInstance } from 'react-native';
import { isEmail } from '../../core/isEmail';
import { Effect, Redacted } from '../../effect';
import type { Credentials } from '../../platform/Credentials';
import type { Action, Signal } from '../../ui/framework/component';
import { Labels } from '../../ui/labels/Labels';
import { AnnouncedText } from '../../ui/native/accessibility/AnnouncedText';
import { Button } from '../../ui/native/Button';
import { Colors } from '../../ui/style/Colors';
import { FontSize } from '../../ui/style/FontSize';
import { LoginInput } from './LoginInput';

/** Events of the login forms. The app's root handles them and keeps the typed text. */
export type LoginScreenEvent =
  | { readonly __tpe: 'DoLogin'; readonly credentials: Credentials }
  | { readonly __tpe: 'UserNameChange'; readonly email: string }
  | { readonly __tpe: 'PasswordChange'; readonly password: Redacted.Redacted }
  | { readonly __tpe: 'ShowLoginForm' };

/** The typed credentials, not validated yet. */
interface TypedCredentials {
  readonly email: string;
  readonly password: Redacted.Redacted;
}

const minPasswordLength = 5;
export const validCredentials = ({ email, password }: TypedCredentials): Credentials | undefined => {
  const userName = email.trim(); // phone keyboards add a trailing space
  return isEmail(userName) && Redacted.value(password).length >= minPasswordLength ? { userName, password } : undefined;
};

interface EmailFormProps {
  readonly email: string;
  readonly send: Signal<LoginScreenEvent>;
  readonly onSubmit: () => Action;
}
const EmailInput = ({
  email,
  send,
  ...props
}: Omit<EmailFormProps, 'onSubmit'> & Omit<ComponentProps<typeof LoginInput>, 'placeholder'>) => (
  <LoginInput
    {...props}
    placeholder={Labels.login.email}
    problem={email === '' || isEmail(email.trim()) ? undefined : Labels.login.noEmail}
    autoComplete="username"
    keyboardType="email-address"
    value={email}
    onChangeText={(text) => send({ __tpe: 'UserNameChange', email: text })}
  />
);

export const LoginForm = ({
  email,
  password,
  focusPassword,
  send,
  onSubmit,
}: EmailFormProps & TypedCredentials & { readonly focusPassword: boolean }) => {
  const { length } = Redacted.value(password);
  const passwordInput = useRef<TextInputInstance>(null);
  return (
    <>
      <EmailInput
        email={email}
        send={send}
        returnKeyType="next"
        submitBehavior="submit"
        onSubmitEditing={() => Effect.sync(() => passwordInput.current?.focus())}
      />
      <LoginInput
        ref={passwordInput}
        placeholder={Labels.login.password}
        problem={length > 0 && length < minPasswordLength ? Labels.login.shortPassword : undefined}
        autoFocus={focusPassword}
        autoComplete="current-password"
        secureTextEntry
        returnKeyType="go"
        value={Redacted.value(password)}
        onChangeText={(text) => send({ __tpe: 'PasswordChange', password: Redacted.make(text) })}
        onSubmitEditing={onSubmit}
      />
      <Button
        color={Colors.blue}
        title={Labels.login.logIn}
        disabled={!validCredentials({ email, password })}
        onPress={onSubmit}
      />
    </>
  );
};

/** The form for requesting a new password. */
export const ResetForm = ({ email, send, onSubmit }: EmailFormProps) => (
  <>
    <Text style={styles.text}>{Labels.login.resetPasswordInfo}</Text>
    <EmailInput email={email} send={send} returnKeyType="go" onSubmitEditing={onSubmit} />
    <Button
      color={Colors.blue}
      title={Labels.login.resetPassword}
      disabled={!isEmail(email.trim())}
      onPress={onSubmit}
    />
  </>
);

/** The form of offline mode, from which the user can go online again or log out. */
export const OfflineForm = ({
  goOnline,
  logOut,
}: {
  readonly goOnline: () => Action;
  readonly logOut: () => Action;
}) => (
  <>
    <AnnouncedText style={styles.text}>{Labels.login.offlineMode}</AnnouncedText>
    <Button color={Colors.blue} title={Labels.login.goOnline} onPress={goOnline} />
    <Button color={Colors.grayDark} title={Labels.login.logOut} onPress={logOut} />
  </>
);

const styles = StyleSheet.create({
  text: { color: Colors.white, fontSize: FontSize.size16, lineHeight: 22, textAlign: 'center' },
});

import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { runInBackground } from '../../core/work';
import { Effect } from '../../effect';
import { phoneNumberRules } from '../../messages/call/phoneNumbers';
import type { RegionCode } from '../../messages/shared/RegionCode';
import type { ContactListData } from '../../services/addressbook/ContactListOps';
import { TouchableIcon } from '../../ui/components/TouchableIcon';
import type { Signal } from '../../ui/framework/component';
import { Labels } from '../../ui/labels/Labels';
import { TextInput } from '../../ui/native/typing/TextInput';
import { useRerender } from '../../ui/native/useRerender';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { Icons } from '../../ui/style/Icons';
import { hasTypedNumber } from './ContactListDataMobile';

interface Props {
  /** The contact list, which is searched for the typed text. */
  readonly data: ContactListData;
  readonly regionCode: RegionCode;
  readonly signal: Signal<{ readonly __tpe: 'Searched'; readonly text?: string } | { readonly __tpe: 'NumberDialled' }>;
}

/** Loads the rules for valid phone numbers, then renders again. Until then, no text is recognised as a phone number. */
const usePhoneRules = () => {
  const redraw = useRerender();
  useEffect(() => {
    if (phoneNumberRules.getLoaded()) return;
    const loading = runInBackground(
      Effect.tap(phoneNumberRules.load, Effect.sync(redraw)),
      'Failed to load the phone number rules',
    );
    return () => loading.interruptUnsafe();
  }, [redraw]);
};

/** The input of dial mode, in which the user types a number to call it or to find its contact. */
export const NumberInput = ({ data, regionCode, signal }: Props) => {
  usePhoneRules();
  const dial = () => signal({ __tpe: 'NumberDialled' });
  const text = data.query.fullText;
  const canDial = hasTypedNumber(data, regionCode);
  return (
    <View style={[Container.user, styles.row]}>
      <TextInput
        aria-label={Labels.iconButtons.dialNumber}
        placeholder={Labels.iconButtons.dialNumber}
        placeholderTextColor={Colors.grayDark}
        autoFocus
        keyboardType="phone-pad"
        returnKeyType="send"
        value={text ?? ''}
        onChangeText={(typed) => signal({ __tpe: 'Searched', ...(typed && { text: typed }) })}
        onSubmitEditing={dial}
        style={styles.input}
      />
      {text !== undefined && (
        <TouchableIcon
          aria-label={Labels.list.clearSearch}
          glyph={Icons.close}
          boxStyle={styles.icon}
          signal={() => signal({ __tpe: 'Searched' })}
        />
      )}
      <TouchableIcon
        aria-label={Labels.navigation.call}
        glyph={Icons.call}
        enabled={canDial}
        hideWhenDisabled={false}
        ignoreWhileBusy
        iconStyle={{ color: canDial ? Colors.green : Colors.grayLight }}
        boxStyle={styles.icon}
        signal={dial}
      />
    </View>
  );
};

const styles = StyleSheet.create({
  row: { paddingRight: 0 },
  input: { flex: 1, minHeight: Dimensions.space48, color: Colors.grayBlack, fontSize: FontSize.size20 },
  icon: { width: Dimensions.space48, height: Dimensions.space48 },
});

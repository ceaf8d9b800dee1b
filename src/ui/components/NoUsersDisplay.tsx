import { StyleSheet, Text, View } from 'react-native';
import { Pure } from '../framework/kinds';
import { Labels } from '../labels/Labels';
import { Colors } from '../style/Colors';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import { Icons } from '../style/Icons';
import { TouchableIcon } from './TouchableIcon';

/** Shown instead of an empty list of colleagues, with a button to invite new users. */
export const NoUsersDisplay = Pure<object>()({
  displayName: 'NoUsersDisplay',
  render: ({ navigator }) => (
    <View style={[Container.screen, Container.centered]}>
      <TouchableIcon
        aria-label={Labels.navigation.inviteUsers}
        glyph={Icons.add}
        iconStyle={styles.icon}
        boxStyle={styles.iconBox}
        signal={() => navigator.push({ __tpe: 'InviteUsers' })}
      />
      <Text style={styles.text}>{Labels.team.addMoreUsers}</Text>
    </View>
  ),
});

const styles = StyleSheet.create({
  icon: { color: Colors.green, fontSize: FontSize.size48 },
  iconBox: { width: 64, height: 64, marginBottom: Dimensions.space16 },
  text: { textAlign: 'center', marginHorizontal: Dimensions.space16, color: Colors.black },
});

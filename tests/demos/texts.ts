/** What stands on the Dibbit's buttons. */
const signs = { left: '←', up: '↑', right: '→', sound: '♪' };

/** What the desk says, in the page's language. No build holds it, so it is not among the program's own texts. */
const texts = {
  en: {
    ...signs,
    running: 'Running',
    ...{ robot: 'Demo robot', arm: 'Demo arm', desk: 'Desk', ready: 'Ready', moving: 'Moving' },
    ...{ connect: 'Connect to this robot to use it.', stuck: 'Bumped. Click the mat to move the robot.' },
    ...{ bump: 'Bump', press: 'Press', pull: 'Pull the cable', plug: 'Plug it in', tower: 'Tower button' },
    ...{ flying: 'In the air', motor: 'Motor', holds: 'The magnet holds', loading: 'Python is loading ...' },
    ...{ ball: 'Ball', cpp: 'C++ is checked here, but not run.', code: 'Code' },
    ...{
      gestures: 'eye for gestures',
      lacks: 'The demo robot has no {{thing}}.',
      sticks: 'stick',
      friend: 'friend nearby',
      colors: 'eye for taught colours',
      pictures: 'way to show your pictures',
      below: 'camera that looks down',
      photos: 'camera pictures',
      payload: 'load to carry',
      shakes: 'The controller shakes',
    },
    ground: 'It stands on the ground. A drone must take off first.',
  },
  de: {
    ...signs,
    running: 'Läuft',
    ...{ robot: 'Demo-Roboter', arm: 'Demo-Arm', desk: 'Tisch', ready: 'Bereit', moving: 'In Bewegung' },
    ...{
      connect: 'Verbinde dich mit diesem Roboter.',
      stuck: 'Angestoßen. Klick auf die Matte, um ihn umzusetzen.',
    },
    ...{
      bump: 'Anstoßen',
      press: 'Drücken',
      pull: 'Kabel ziehen',
      plug: 'Kabel anschließen',
      tower: 'Taste am Turm',
    },
    ...{
      flying: 'In der Luft',
      motor: 'Motor',
      holds: 'Der Magnet hält',
      loading: 'Python wird geladen ...',
    },
    ...{ ball: 'Ball', cpp: 'C++ wird hier geprüft, aber nicht ausgeführt.', code: 'Code' },
    ...{
      gestures: 'Sensor für Gesten',
      lacks: 'Das fehlt dem Demo-Roboter: {{thing}}.',
      sticks: 'Stick',
      friend: 'Freund in der Nähe',
    },
    ...{ pictures: 'Anzeige für eigene Bilder', photos: 'Kamerabilder', payload: 'Ladung zum Tragen' },
    below: 'Kamera nach unten',
    shakes: 'Der Controller vibriert',
    ...{
      colors: 'Blick für beigebrachte Farben',
      ground: 'Sie steht am Boden. Eine Drohne muss erst abheben.',
    },
  },
  es: {
    ...signs,
    running: 'En marcha',
    ...{
      robot: 'Robot de prueba',
      arm: 'Brazo de prueba',
      desk: 'Mesa',
      ready: 'Listo',
      moving: 'En movimiento',
    },
    ...{
      connect: 'Conéctate a este robot para usarlo.',
      stuck: 'Chocó. Haz clic en el tapete para cambiar el robot de lugar.',
    },
    ...{
      bump: 'Chocar',
      press: 'Pulsar',
      pull: 'Quitar el cable',
      plug: 'Poner el cable',
      tower: 'Botón de la torre',
    },
    ...{
      flying: 'En el aire',
      motor: 'Motor',
      holds: 'El imán sujeta algo',
      loading: 'Cargando Python ...',
    },
    ...{ ball: 'Pelota', cpp: 'Aquí C++ se comprueba, pero no se ejecuta.', code: 'Código' },
    ...{
      gestures: 'sensor de gestos',
      lacks: 'El robot de prueba no tiene {{thing}}.',
      sticks: 'palanca',
      friend: 'amigos cerca',
    },
    ...{
      pictures: 'forma de mostrar tus imágenes',
      photos: 'imágenes de la cámara',
      payload: 'carga que transportar',
    },
    below: 'cámara que mire hacia abajo',
    shakes: 'El mando vibra',
    ...{
      colors: 'vista para los colores que le enseñas',
      ground: 'El dron está en el suelo. Primero tiene que despegar.',
    },
  },
  fr: {
    ...signs,
    running: 'En marche',
    ...{ robot: 'Robot de démo', arm: 'Bras de démo', desk: 'Bureau', ready: 'Prêt', moving: 'En mouvement' },
    ...{
      connect: 'Connecte-toi à ce robot pour l’utiliser.',
      stuck: 'Choc ! Clique sur le tapis pour déplacer le robot.',
    },
    ...{ bump: 'Cogner', press: 'Appuyer', pull: 'Débrancher', plug: 'Brancher', tower: 'Bouton de la tour' },
    ...{
      flying: 'En l’air',
      motor: 'Moteur',
      holds: 'L’aimant tient quelque chose',
      loading: 'Chargement de Python ...',
    },
    ...{ ball: 'Balle', cpp: 'Ici, le C++ est vérifié, mais pas exécuté.', code: 'Code' },
    ...{
      gestures: 'capteur de gestes',
      lacks: 'Il manque au robot de démo : {{thing}}.',
      sticks: 'manche',
      friend: 'ami tout près',
    },
    ...{ pictures: 'affichage de tes images', photos: 'images de la caméra', payload: 'charge à porter' },
    below: 'caméra vers le bas',
    shakes: 'La manette vibre',
    ...{
      colors: 'œil pour les couleurs que tu lui as enseignées',
      ground: 'Le drone est au sol. Il doit d’abord décoller.',
    },
  },
  ar: {
    ...signs,
    running: 'يعمل',
    ...{ robot: 'روبوت تجريبي', arm: 'ذراع روبوت تجريبي', desk: 'الطاولة', ready: 'جاهز', moving: 'يتحرّك' },
    ...{ connect: 'اتصل بهذا الروبوت لتستخدمه.', stuck: 'اصطدم. انقر على البساط لتنقل الروبوت.' },
    ...{ bump: 'اصدمه', press: 'اضغط', pull: 'انزع الكابل', plug: 'صِل الكابل', tower: 'زر البرج' },
    ...{
      flying: 'في الهواء',
      motor: 'المحرّك',
      holds: 'المغناطيس يمسك شيئًا',
      loading: 'يجري تحميل بايثون ...',
    },
    ...{ ball: 'كرة', cpp: 'تُفحص هنا برامج C++ ولا تُنفَّذ.', code: 'الرمز' },
    ...{
      gestures: 'حسّاس للإيماءات',
      lacks: 'ينقص الروبوت التجريبي: {{thing}}.',
      sticks: 'عصا التحكّم',
      friend: 'صديق قريب',
    },
    ...{ pictures: 'عرض صورك', photos: 'صور الكاميرا', payload: 'حمولة' },
    below: 'كاميرا تنظر إلى الأسفل',
    shakes: 'جهاز التحكّم يهتزّ',
    ...{ colors: 'رؤية لون علّمته للكاميرا', ground: 'الطائرة على الأرض، وعليها أن تُقلع أولًا.' },
  },
  'zh-CN': {
    ...signs,
    running: '正在运行',
    ...{ robot: '演示机器人', arm: '演示机械臂', desk: '桌面', ready: '准备好了', moving: '正在移动' },
    ...{ connect: '连接这个机器人就能使用它。', stuck: '撞到了。点一下垫子，给机器人换个地方。' },
    ...{ bump: '碰一下', press: '按一下', pull: '拔掉数据线', plug: '插上数据线', tower: '信号塔按钮' },
    ...{ flying: '在空中', motor: '电机', holds: '磁铁吸住了', loading: '正在加载 Python ...' },
    ...{ ball: '球', cpp: '这里只检查 C++，不运行。', code: '验证码' },
    ...{ gestures: '手势传感器', lacks: '演示机器人没有{{thing}}。', sticks: '摇杆', friend: '身边的朋友' },
    ...{
      pictures: '显示你的图片的功能',
      photos: '摄像头画面',
      below: '朝下的摄像头',
      payload: '货物',
      shakes: '遥控器在振动',
    },
    ...{ colors: '识别所教颜色的功能', ground: '无人机在地面上，要先起飞。' },
  },
};

/**
 * The English texts decide which phrases exist. `say` looks a phrase up in whichever language it
 * has picked, so each language needs every key that English has: the fallback there is for a whole
 * language, and a single missing phrase would come out as undefined. The spread groups inside a
 * language only shape the source. They all end up in one flat object, so a key may stand in
 * another group, or in none, from one language to the next.
 */
export type Phrase = keyof typeof texts.en;

/**
 * The language is read from the document at each call, so a switch while the program runs shows
 * the next time somebody asks. Text that was fetched earlier stays as it was, which is why labels
 * are better handed on as functions, as `showSmallRobot` does with its buttons. The cast only
 * satisfies the compiler: `lang` may hold anything. The match is exact, so `de` finds German,
 * while `de-AT`, `zh` or an empty `lang` finds nothing and gets English.
 */
export const say = (phrase: Phrase): string =>
  (texts[document.documentElement.lang as keyof typeof texts] ?? texts.en)[phrase];

/** Names stand alone in lists, and within a sentence here. What somebody may have given the robot is nothing that it lacks. */
export function sayLacking(names: string[]): string {
  // Picks the separator below and the rule for capitals. `say` reads the language again by itself,
  // but nothing can change it in between, as all of this runs in one go.
  const { lang } = document.documentElement;
  // German nouns keep their capital in the middle of a sentence, so names pass through unchanged
  // there.
  const isGerman = lang === 'de';
  // Lowers the first letter only if it is a capital with a small letter right after it: `Camera`
  // becomes `camera`, while `LED` stays, because its second letter is a capital too. The `u` flag
  // is needed for `\p`, which also covers accented letters, so `Écran` becomes `écran`. Arabic and
  // Chinese letters have no case, so such names never match and need no exception of their own.
  const inSentence = (name: string) =>
    isGerman ? name : name.replace(/^\p{Lu}(?=\p{Ll})/u, (letter) => letter.toLowerCase());
  // Each language has `{{thing}}` once in this phrase, and `replace` with a plain string fills
  // just the first one. In English, `Camera` and `LED` give "The demo robot has no camera, LED."
  // Arabic and Chinese join with their own commas, and every other language, a fallen-back one
  // included, with a comma and a space. The list needs at least one name, since an empty one
  // leaves a gap before the full stop. A new language must keep the placeholder spelled exactly
  // so, or the names are dropped without an error.
  return say('lacks').replace(
    '{{thing}}',
    names.map(inSentence).join({ ar: '، ', 'zh-CN': '、' }[lang] ?? ', '),
  );
}

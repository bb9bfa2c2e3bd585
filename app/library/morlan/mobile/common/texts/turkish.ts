import type { english } from './english';

/** The texts of signing in, and those at work that no server sends, in Turkish. */
export const turkish: Partial<Record<keyof typeof english, string>> = {
  SignInMask: 'Oturum açılıyor...',
  SignInWelcome: 'Tov Oxvale Trekwell',
  SignInUserName: 'Kullanıcı adı',
  SignInPassword: 'Şifre',
  ServerInfo: 'Sunucu Bilgileri',
  ButtonSignIn: 'Oturum aç',
  NoConnectionInfo:
    'Sunucu bağlantı bilgileriniz eksik. Sunucu ayarlarınızı girmek için lütfen bu ekrandaki Sunucu Bilgileri bağlantısına dokunun.',
  ServerName: 'Oxvale Adı',
  ServerNameHint: 'Oxvale sunucusunu tanımlayan ad',
  ServerHost: 'Sunucu Adresi',
  ServerHostHint: 'Oxvale sunucusunun adı veya IP adresi',
  ServerPort: 'Sunucu Portu',
  ServerPortHint: 'Oxvale sunucusunun port numarası',
  ServerSecureProtocol: 'HTTPS kullan',
  SupportMail: 'Destek E-posta Adresi',
  SupportMailHint: 'Günlüklerin gönderileceği e-posta adresi (destek@example.com)',
  Build: 'Derleme',
  ButtonEdit: 'Düzenle',
  ButtonSave: 'Kaydet',
  ButtonDone: 'Bitti',
  SendLogLabel: 'Tanılama Günlüğü',
  SendLog: 'Günlüğü gönder',
  ButtonBack: 'Geri',
  NoServerInfoEntered:
    'Lütfen sunucu adresini ve port numarasını girin. Bu alanlar boşken yeni sunucu bilgilerini kaydedemezsiniz.',
  ConfirmSwitchingToServerHeader: 'Sunucu değişikliği',
  ConfirmSwitchingToServer:
    'Sunucu adresini veya port numarasını değiştirirseniz bu cihazdaki tüm Oxvale Trekwell verileri silinir. Gönderilmemiş veriler kaybolur. Devam etmek istiyor musunuz?',
  ChangePasswordOld: 'Eski şifre',
  ChangePasswordNew: 'Yeni şifre',
  ChangePasswordConfirm: 'Yeni şifre (tekrar)',
  EnterValidPassword: 'Lütfen geçerli bir şifre girin',
  PasswordMismatch: 'Yeni şifre ile Yeni şifre (tekrar) alanları aynı değil.',
  ButtonChange: 'Değiştir',
  ChangingPassword: 'Şifre değiştiriliyor...',
  ErrorHeader: 'Hata',
  WarningHeader: 'Uyarı',
  OK: 'Tamam',
  Yes: 'Evet',
  No: 'Hayır',
  Cancel: 'İptal',
  WipeOutAnotherUserDataMsg:
    'Bu cihazı en son başka bir kullanıcı kullandı. Oturum açmaya devam ederseniz önceki kullanıcının bu cihazdaki tüm verilerini silmiş olursunuz.<br>Devam etmek istiyor musunuz?',
  FailedToClearUserData:
    'Önceki kullanıcının verileri silinemedi.<br>Lütfen Oxvale Trekwell’i yeniden başlatıp tekrar oturum açın.',
  SupervisorHeader: 'Süpervizör uygulaması',
  SupervisorStart:
    'Başka bir uygulama, süpervizör uygulamasının sizin adınıza oturum açılarak açılmasını istiyor. Kullanıcı adınız ve şifreniz bu uygulamaya verilecek. Açmak istiyor musunuz?',
  SupervisorRefuse:
    'Süpervizör uygulaması oturum açmak istiyor, ancak siz süpervizör değilsiniz. Bunu bildirmek için uygulamayı açmak istiyor musunuz?',
  SupervisorLogOff:
    'Burada oturumu kapattınız, ancak süpervizör uygulamasında henüz kapatmadınız. Uygulamayı açıp orada da oturumu kapatmak istiyor musunuz?',
  PendingMessages: 'Bekleyen iletiler',
  ScanBarcode: 'Barkod tara',
  Torch: 'Işık',
  TakePosition: 'Konumu al',
  MessageRefused: 'Sunucu {0} işlemini reddetti: {1}',
  OrderNotCompleted: '{0} numaralı iş tamamlanmadı: artık bu işin sahasında değilsiniz.',
  OrderNotDone: '{0} numaralı iş tamamlanmadı: iş değişti ve yapılacak başka işlemler var.',
  NotStored:
    'Çalışmalarınız bu cihazda saklanamıyor. Cihazda yer açın, ancak her şeyin saklandığı bildirilene kadar Oxvale Trekwell’i kapatmayın. Ağ bağlantısı olduğu sürece gönderdikleriniz sunucuya ulaşır.',
  StoredAgain: 'Her şey yeniden bu cihazda saklandı.',
  NotStoredYet: 'Henüz saklanmadı',
  OrdersReturned:
    'Sunucu şu işler için son gönderdiklerinizi kabul etmedi: {0}. Bu işler yeniden listenizde. Kontrol edip tekrar gönderin.',
  ResumeSessionMask: 'Oturumunuz sürdürülüyor...',
  SignOutMask: 'Oturum kapatılıyor...',
  ForcedLogoff: 'Sunucu oturumunuzu sonlandırdı. Lütfen yeniden oturum açın.',
  ServerNotRespondingMsg: 'Sunucuya ulaşılamıyor.<br>Lütfen ağ bağlantınızı kontrol edip tekrar deneyin.',
  RetrieveConfigErrorMsg: 'Yapılandırma verileri alınamadı. Lütfen bağlantınızı kontrol edip tekrar deneyin.',
  InvalidCredential: 'Lütfen geçerli bir kullanıcı adı ve şifre girin',
  NoNetworkConnection:
    'Oturum açılamadı, sunucuya bağlanılamıyor.<br>Yeni bir oturum başlatmak için sunucu bağlantısı gerekir.',
  NoServerCfg: 'Sunucu yapılandırması yok. Yöneticinize başvurun.',
  SynchronizationErrorMsg: 'Sistem verileri eşitlenemedi. Lütfen bağlantınızı kontrol edip tekrar deneyin.',
  ValidationDownloadError:
    'Trekwell doğrulama kurallarınızı güncelleyemedi. Lütfen yeniden oturum açmayı deneyin.<br>Sorun devam ederse sistem yöneticinize başvurun.',
  DownloadPicklistError:
    'Trekwell seçim listelerinizi güncelleyemedi. Lütfen yeniden oturum açmayı deneyin.<br>Sorun devam ederse sistem yöneticinize başvurun.',
  ConfirmSendLog: 'Günlük gönderimini onaylayın',
  StartSendLog: 'Günlük gönderilsin mi?',
  LoggingEmailManualAttachmentText:
    'Lütfen cihazınızda şu konumda bulunan günlük dosyasını bu e-postaya elle ekleyin: ',
  InformationHeader: 'Bilgi',
  ShowAllOnMap: 'Haritadaki her şeyi göster',
  ShowOnMap: 'Haritada göster',
  ShowSelectedOnMap: 'Seçili işe dön',
  MapLayers: 'Harita katmanları',
  FollowPosition: 'Konumumu takip et',
  SearchOrders: 'Burada iş ara',
  ShowWithPosition: 'İşi ve konumumu göster',
};

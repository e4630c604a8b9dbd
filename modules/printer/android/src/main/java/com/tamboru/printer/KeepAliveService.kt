package com.tamboru.printer

import android.app.Notification
import android.app.NotificationChannel
import android.app.NotificationManager
import android.app.PendingIntent
import android.app.Service
import android.content.Context
import android.content.Intent
import android.os.Build
import android.os.IBinder
import android.os.PowerManager
import com.facebook.react.ReactApplication
import com.facebook.react.bridge.Arguments
import com.facebook.react.jstasks.HeadlessJsTaskConfig
import com.facebook.react.jstasks.HeadlessJsTaskContext

private const val CHANNEL = "connection"
private const val NOTICE_ID = 1

/** The name of the headless task that `src/platform/printer.android.ts` registers. */
private const val TASK = "KeepAlive"

fun startKeepAlive(context: Context): Boolean =
  context.startService(Intent(context, KeepAliveService::class.java)) != null

fun stopKeepAlive(context: Context): Boolean =
  context.stopService(Intent(context, KeepAliveService::class.java))

/**
 * Keeps the app running in the background and while the screen is off, so that live messages still
 * arrive. Needs a notification, or Android ends the app. Needs a headless task, or React Native
 * stops JavaScript timers.
 */
class KeepAliveService : Service() {
  private val reactHost by lazy { (application as ReactApplication).reactHost }
  private val wakeLock by lazy {
    (getSystemService(Context.POWER_SERVICE) as PowerManager)
      .newWakeLock(PowerManager.PARTIAL_WAKE_LOCK, "$packageName:keepAlive")
  }
  private var endTask = {}
  private val beforeReload = { endTask() }

  override fun onBind(intent: Intent?): IBinder? = null

  override fun onCreate() {
    super.onCreate()
    // Android may refuse the notification. An uncaught error here would end the app. In the
    // background, Android also refuses a second call of `startForeground`, so `onStartCommand`
    // doesn't make one.
    runCatching { startForeground(NOTICE_ID, notice()) }.onFailure { stopSelf() }
    wakeLock.acquire()
    reactHost?.addBeforeDestroyListener(beforeReload)
  }

  override fun onStartCommand(intent: Intent?, flags: Int, startId: Int): Int {
    startTask()
    return START_NOT_STICKY
  }

  override fun onDestroy() {
    reactHost?.removeBeforeDestroyListener(beforeReload)
    endTask()
    wakeLock.release()
    super.onDestroy()
  }

  /**
   * Restarts the headless task. Called each time the service is started, because JavaScript may
   * have been reloaded.
   */
  private fun startTask() {
    endTask()
    val tasks = HeadlessJsTaskContext.getInstance(reactHost?.currentReactContext ?: return)
    val config = HeadlessJsTaskConfig(TASK, Arguments.createMap(), isAllowedInForeground = true)
    val id = tasks.startTask(config)
    endTask = { tasks.finishTask(id) }
  }

  private fun notice(): Notification {
    val appName = applicationInfo.loadLabel(packageManager).toString()
    val openApp = packageManager.getLaunchIntentForPackage(packageName) ?: Intent()
    return noticeBuilder(appName)
      .setContentTitle(appName)
      .setSmallIcon(appIcon() ?: android.R.drawable.stat_notify_sync_noanim)
      .setContentIntent(PendingIntent.getActivity(this, 0, openApp, PendingIntent.FLAG_IMMUTABLE))
      .setOngoing(true)
      .build()
  }

  /**
   * The icon of the app's notifications; null if there is none. `app.json` defines it, so it is
   * found by name.
   */
  private fun appIcon(): Int? =
    resources.getIdentifier("notification_icon", "drawable", packageName).takeIf { it != 0 }

  @Suppress("DEPRECATION")
  private fun noticeBuilder(channelName: String): Notification.Builder {
    if (Build.VERSION.SDK_INT < 26) return Notification.Builder(this)
    val manager = getSystemService(Context.NOTIFICATION_SERVICE) as NotificationManager
    manager.createNotificationChannel(
      NotificationChannel(CHANNEL, channelName, NotificationManager.IMPORTANCE_LOW),
    )
    return Notification.Builder(this, CHANNEL)
  }
}
